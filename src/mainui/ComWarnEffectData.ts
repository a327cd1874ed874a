import { ComPublicData } from '../core/ComPublicData';

export class ComWarnEffectData extends ComPublicData {
  /** 0 alarm on the field map, 1 a city of the legion, 2 alarm in the king's war. */
  static: number = 0;
}
