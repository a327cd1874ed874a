import { Callback } from '../engine/Callback';
import { TemplateReader } from './TemplateReader';
import type { TextId } from './texts';

const NO_ANSWER = Callback.of(null, () => {});

/**
 * Options for a message box whose left button is an answer too, such as "No" or "Go On". Closing the box must not count
 * as this answer, so it calls no handler.
 */
export const leftButtonAnswer = (caption: TextId, cancelHandler: Callback | null) => ({
  leftBtn: TemplateReader.getLanguageById(caption),
  cancelHandler,
  closeHandler: NO_ANSWER,
});
