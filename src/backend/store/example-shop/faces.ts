/**
 * Draws simple faces from three colours and offers them as pictures that need no file, because
 * each SVG is packed whole into its address.
 */
const face = (skin: string, hair: string, shirt: string) => `<svg xmlns="http://www.w3.org/2000/svg" \
width="240" height="240"><rect width="240" height="240" fill="#dfe7ea"/>
<path d="M30 240a90 70 0 0 1 180 0z" fill="${shirt}"/><circle cx="120" cy="105" r="62" fill="${hair}"/>
<ellipse cx="120" cy="118" rx="48" ry="56" fill="${skin}"/>
<circle cx="102" cy="112" r="5"/><circle cx="138" cy="112" r="5"/>
<path d="M102 142q18 14 36 0" fill="none" stroke="#8a3b2e" stroke-width="4"/></svg>`;

/**
 * Base64 keeps the colours' # signs, the quotes and the line breaks from breaking the address.
 */
const picture = (svg: string) => `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`;

/** Whom the till's camera has seen. */
export const FACES = [
  { uid: 'face-1', url: picture(face('#f0c9a8', '#3a2c28', '#0b7a6b')) },
  { uid: 'face-2', url: picture(face('#e8b890', '#6b6b6b', '#c2571a')) },
];
