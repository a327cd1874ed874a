import type { Container } from 'pixi.js';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleMountData } from '../sim/BattleMountData';
import { BattleAniBase } from './BattleAniBase';
import { BattleViewLogic } from './BattleViewLogic';

/** The animation of a charging mount that is drawn from single frames. */
export class BattleMountUnit extends BattleAniBase {
  static _gid = 0;
  static _pool: BattleMountUnit[] | null = null;

  _id = 0;
  mountId = 0;

  /**
   * Adds a mount to a layer. Mounts in the pool stay in their layer: if it was destroyed with them, returns null, and
   * the charge is shown without this mount.
   */
  static create(parent: Container, mountId: number): BattleMountUnit | null {
    const mount = BattleMountUnit._pool?.pop() ?? new BattleMountUnit();
    if (mount.destroyed) return null;
    if (!mount.parent) parent.addChild(mount);
    mount.visible = true;
    mount.alpha = 1;
    mount._id = ++BattleMountUnit._gid;
    mount.mountId = mountId;
    return mount;
  }

  /** Shows the mount running. Mounts have neither a shadow nor bars. */
  override init(data: BattleMountData): void {
    this.data = data;
    this.setData(
      String(this.mountId),
      BattleViewLogic.getDir(data.dir),
      BattleConfig.UNIT_BEHAVIOR_RUN,
      BattleConfig.UINIT_PIVOTX,
      BattleConfig.UINIT_PIVOTY,
      Math.floor(BattleConfig.UNIT_PLAY_FRAME_TIME / BattleConfig.PLAY_SPEED_NOW),
      BattleViewLogic.getAniType(data.type),
    );
    this.addChild(this.ani);
  }

  /** Hides the mount and returns it to the pool. It stays in its layer. */
  override recover(): void {
    if (this.destroyed) return;
    this.visible = false;
    this.alpha = 1;
    this._resUrl = '';
    this._behavior = null;
    this.ani.stop();
    this.removeChild(this.ani);
    Tween.clearAll(this);
    timer.clearAll(this);
    (BattleMountUnit._pool ??= []).push(this);
  }
}
