import { PanelManageLayer } from '../core/PanelManageLayer';

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;

// UI packages and layers that the windows of several modes have in common.
export const page = { resName: ['FuBen', 'Common', 'Head'], parentID: PANELLAYER };
export const popup = { resName: ['FuBen', 'Common', 'Head'], parentID: POPUPLAYER };
export const common = { resName: ['Common'], parentID: POPUPLAYER };
