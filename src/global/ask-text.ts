import { frameDialog } from './frame-dialog';

/** A question that is answered by typing a text. */
export interface TextQuestion {
  title: string;
  /** The question above the field, and what stands in it at first. */
  text?: string;
  value?: string;
  placeholder: string;
  /** It stands on a card or a paper, and a scanned code answers. */
  scanned?: true;
  /** Why the text that stands in the field was refused before. */
  refused?: string;
  /** Why the text is refused; undefined lets it through. */
  check: (typed: string) => string | undefined;
}

/** Null: the cashier has given it up. */
export const {
  asked: askedText,
  ask: askText,
  end: endTextQuestion,
} = frameDialog<TextQuestion, string | null>(null);
