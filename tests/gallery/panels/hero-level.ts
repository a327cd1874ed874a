/*
 * Supplies a copy of the first hero's attributes with four values overridden.
 */
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

export const panels: PanelSamples = {
  HEROPROPPOP: () => ({ prop: { ...heroes()[0].attributes, atk: 1480, def: 960, maxhp: 41_200, bdmg: 1234 } }),
};
