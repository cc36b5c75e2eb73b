import { setting } from './settings';

/** The least severe comes first. Faults are always written, and so is what a switch of its own asks for. */
const levels = ['ALL', 'TRACE', 'DEBUG', 'INFO', 'WARN'];
const { debug, info, warn } = console;
const mute = () => {};

/** The shop says how much the page writes into the log. */
export function applyLogLevel(): void {
  const least = levels.indexOf(setting('posLogLevl').toUpperCase());
  const writes = (level: string) => least !== -1 && least <= levels.indexOf(level);
  console.debug = writes('DEBUG') ? debug : mute;
  console.info = writes('INFO') ? info : mute;
  console.warn = writes('WARN') ? warn : mute;
}
