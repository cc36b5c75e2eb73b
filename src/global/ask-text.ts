import { frameDialog } from './frame-dialog';

/** A question that one typed text answers. */
export interface TextQuestion {
  title: string;
  /** The question above the field, and what stands in it at first. */
  text?: string;
  value?: string;
  placeholder: string;
  /** Why what stands in it was refused before. */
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
