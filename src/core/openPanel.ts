import type { Callback } from '../engine/Callback';
import type { PanelTypes } from './features';
import { ManageBasis } from './ManageBasis';
import { PanelManageIdx } from './PanelManageIdx';
import { TemplateReader } from './TemplateReader';
import { Text } from './texts';

type Fields<I extends PanelManageIdx> = I extends keyof PanelTypes
  ? Partial<PanelTypes[I]['record']>
  : Record<string, unknown>;

/**
 * Opens a panel of any feature. `fields` are copied into the panel's record, so that callers need not import its class.
 * If the panel does not exist yet, a message says that it is not open.
 */
export function openPanel<I extends PanelManageIdx>(
  id: I,
  fields: Fields<I> = {} as Fields<I>,
  shown: Callback | null = null,
): boolean {
  const panels = ManageBasis.PanelManage;
  const record = panels.getPanelUIParam(id);
  if (record) return panels.showPanel(id, Object.assign(record, fields), shown);
  // The message itself is a panel, so its own absence must not be reported this way.
  if (id !== PanelManageIdx.COMMON_PROMPT_TEXT)
    openPanel(PanelManageIdx.COMMON_PROMPT_TEXT, { des: TemplateReader.getLanguageById(Text.NOT_OPEN) });
  return false;
}
