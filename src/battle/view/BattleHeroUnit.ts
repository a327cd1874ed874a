import { Pool } from '../../engine/Pool';
import { BattleAniBase } from './BattleAniBase';

const SIGN = 'BattleHeroUnit';

export class BattleHeroUnit extends BattleAniBase {
  static create(): BattleHeroUnit {
    return Pool.take(SIGN, () => new BattleHeroUnit());
  }

  override recover(): void {
    Pool.recover(SIGN, this);
  }
}
