// What Node asks of Windows and Wine 8 lacks.
const net = require('node:net');

// TCP_KEEPALIVE, for fetch().
net.Socket.prototype.setKeepAlive = function () {
  return this;
};

// FILE_FLAG_FIRST_PIPE_INSTANCE: a pipe that somebody serves can't be served by a second.
const { listen } = net.Server.prototype;
net.Server.prototype.listen = function (place, ...rest) {
  const isPipe = typeof place === 'string' && place.startsWith('\\\\.\\pipe\\');
  if (!isPipe) return listen.call(this, place, ...rest);
  const caller = net.connect(place);
  caller.on('connect', () => {
    caller.destroy();
    this.emit('error', Object.assign(new Error(`listen EADDRINUSE: ${place}`), { code: 'EADDRINUSE' }));
  });
  caller.on('error', () => listen.call(this, place, ...rest));
  return this;
};
