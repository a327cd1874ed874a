import { Pool } from '../../engine/Pool';
import { BattleAniBase } from './BattleAniBase';

const POOL_KEY = 'BattleHeroUnit';

export class BattleHeroUnit extends BattleAniBase {
  static create(): BattleHeroUnit {
    return Pool.take(POOL_KEY, () => new BattleHeroUnit());
  }

  override recover(): void {
    Pool.recover(POOL_KEY, this);
  }
}
