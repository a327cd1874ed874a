import { TemplateReader } from './TemplateReader';
import type { TextId } from './texts';

/** A text of the language table, with {s1}, {s2} … replaced by the values. */
export const text = (id: TextId, ...values: unknown[]): string => TemplateReader.getLanguageById2(id, ...values);
