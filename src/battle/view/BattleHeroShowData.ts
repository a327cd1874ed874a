import { ComPublicData } from '../../core/ComPublicData';

export class BattleHeroShowData extends ComPublicData {
  heroID = 0;
  templeID = 0;
  /** 0: a hero. 2: a temple weapon. */
  showType = 0;
  playCtrl: { playBeginAni(): void } | null = null;
}
