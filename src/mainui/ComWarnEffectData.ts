import { ComPublicData } from '../core/ComPublicData';

export class ComWarnEffectData extends ComPublicData {
  /**
   * Kind of warning; a higher one is more serious. 0 attack on the field map, 1 attack on a city of the legion, 2
   * attack in the king's war.
   */
  static: number = 0;
}
