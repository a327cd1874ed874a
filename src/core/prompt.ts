import { openPanel } from './openPanel';
import { PanelManageIdx } from './PanelManageIdx';
import { TemplateReader } from './TemplateReader';
import type { TextId } from './texts';

/** Shows a short message that floats over the screen: a text id with its values, or a text. */
export function prompt(text: TextId | string, ...values: unknown[]): void {
  openPanel(PanelManageIdx.COMMON_PROMPT_TEXT, {
    des: typeof text === 'number' ? TemplateReader.getLanguageById2(text, ...values) : text,
  });
}
