import { PanelManageLayer } from '../core/PanelManageLayer';

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;

// Options that the windows of several modes share: the UI files to load, and the layer in which the window opens.
export const page = { resName: ['FuBen', 'Common', 'Head'], parentID: PANELLAYER };
export const popup = { resName: ['FuBen', 'Common', 'Head'], parentID: POPUPLAYER };
export const common = { resName: ['Common'], parentID: POPUPLAYER };
