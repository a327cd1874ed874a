import { type Container, Sprite } from 'pixi.js';
import { Pool } from '../../engine/Pool';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleAniBase } from './BattleAniBase';
import { BattleDis } from './BattleDis';
import { showPicture } from './pictures';
import { sideColor } from './sides';

const POOL_KEY = 'BattleShadow';
/** Discs of troops are paler, so that those of heroes stand out. */
const TROOP_OPACITY = 0.8;

/** The disc under a unit, in the colour of the unit's side. */
export class BattleShadow extends BattleDis<Sprite> {
  constructor() {
    super();
    this.disobject = new Sprite({ anchor: 0.5 });
  }

  static create(parent: Container, ani: BattleAniBase): BattleShadow {
    const shadow = Pool.take(POOL_KEY, () => new BattleShadow());
    shadow.disobject.visible = true;
    shadow.init(ani);
    parent.addChild(shadow.disobject);
    shadow.markInUse();
    return shadow;
  }

  /** Shows the shadow of a unit, in the colour of its side. Troops have a smaller and lighter one than heroes. */
  init(ani: BattleAniBase): void {
    this.ani = ani;
    this.data = ani.data;
    const isHero = ani.data?.type === BattleConfig.UNIT_TYPE_HERO;
    showPicture(this.disobject, pictureOf(ani));
    this.disobject.position.set(ani.x, ani.y);
    this.disobject.scale.set((isHero ? 1 : 0.6) * ani.baseScale);
    this.disobject.tint = sideColor(ani.data?.isAtt);
    this.disobject.alpha = isHero ? 1 : TROOP_OPACITY;
  }

  clean(): void {
    if (!this.markUnused()) return;
    this.disobject.removeFromParent();
    this.ani = null;
    this.data = null;
    Pool.recover(POOL_KEY, this);
  }
}

function pictureOf({ data }: BattleAniBase): string {
  if (data?.isChief) return 'shadow_chief';
  return data?.type === BattleConfig.UNIT_TYPE_HERO ? 'shadow_hero' : 'shadow';
}
