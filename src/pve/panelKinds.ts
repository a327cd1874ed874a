import { PanelManageLayer } from '../core/PanelManageLayer';

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;

// Packages and layers for windows of several modes.
export const page = { resName: ['FuBen', 'Common', 'Head'], parentID: PANELLAYER };
export const popup = { resName: ['FuBen', 'Common', 'Head'], parentID: POPUPLAYER };
export const common = { resName: ['Common'], parentID: POPUPLAYER };
