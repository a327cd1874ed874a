import { Pool } from '../../engine/Pool';
import { BattleAniBase } from './BattleAniBase';

const POOL_KEY = 'BattleHeroUnit';

/** The animation of a hero, who is shown clearly larger than the troops around him. */
export class BattleHeroUnit extends BattleAniBase {
  override readonly figureSize = 1.4;

  static create(): BattleHeroUnit {
    return Pool.take(POOL_KEY, () => new BattleHeroUnit());
  }

  override recover(): void {
    Pool.recover(POOL_KEY, this);
  }
}
