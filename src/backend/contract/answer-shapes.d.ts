/** What `scripts/answer-shapes.mjs` makes of the contract's types, when the program is built. */
declare module 'virtual:answer-shapes' {
  interface WrittenShape {
    nothing?: unknown;
    always?: 'number' | 'text';
    needed?: Record<string, number>;
    optional?: Record<string, number>;
    twins?: Record<string, string[]>;
    vital?: string[];
    others?: number;
    othersNamed?: string;
    entry?: number;
  }
  const written: {
    shapes: WrittenShape[];
    /** The place of each answer's shape, by class and method. */
    answers: Record<string, Record<string, number>>;
  };
  export default written;
}
