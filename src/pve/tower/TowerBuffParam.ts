/*
 * Carries a tower layer and its teams' shared conditions to `TowerBuff`.
 */
import { ComPublicData } from '../../core/ComPublicData';
import type { Resonance } from './towerRules';

export class TowerBuffParam extends ComPublicData {
  aryBuff: Resonance[] = [];
  layer = 0;
}
