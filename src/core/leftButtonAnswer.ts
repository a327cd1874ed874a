import { Callback } from '../engine/Callback';
import { TemplateReader } from './TemplateReader';
import type { TextId } from './texts';

const NO_ANSWER = Callback.of(null, () => {});

/** For a question whose left button answers it too, such as "No" or "Go On": whoever closes the question has not answered it. */
export const leftButtonAnswer = (caption: TextId, cancelHandler: Callback | null) => ({
  leftBtn: TemplateReader.getLanguageById(caption),
  cancelHandler,
  closeHandler: NO_ANSWER,
});
