/*
 * Hands `addFirstPanels` the entries of two panels, the short prompt text and the message box,
 * each with its class, resource package, layer and a factory for its record.
 */
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addFirstPanels } from '../framework/addPanels';
import { MessageBox } from './MessageBox';
import { MessageBoxData } from './MessageBoxData';
import { TextPrompt } from './TextPrompt';
import { TextPromptParam } from './TextPromptParam';

const panels = addFirstPanels(
  {
    name: PanelManageIdx.COMMON_PROMPT_TEXT,
    _class: TextPrompt,
    resName: ['Common'],
    parentID: PanelManageLayer.TOPLAYER,
    record: () => TextPromptParam.create(),
  },
  {
    name: PanelManageIdx.COMMON_MESSAGEBOX,
    _class: MessageBox,
    resName: ['Common'],
    parentID: PanelManageLayer.MSAGBOXLAYER,
    record: () => MessageBoxData.create(),
  },
);

/**
 * Adds both entries to `PanelTypes` by declaration merging, so the types follow `panels`.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
