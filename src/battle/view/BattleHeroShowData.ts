import { ComPublicData } from '../../core/ComPublicData';

export class BattleHeroShowData extends ComPublicData {
  heroID = 0;
  templeID = 0;
  /** What the window introduces: 0 is a hero, 2 a temple weapon. */
  showType = 0;
  playCtrl: { playBeginAni(): void } | null = null;
}
