import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { stage } from '../../engine/Stage';
import { Tween } from '../../engine/Tween';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { ComponentBasis } from '../framework/ComponentBasis';
import { WorldBossBulletChat, type BulletData } from './WorldBossBulletChat';

const CHAT = 0;
const NOTICE = 1;

/** Messages that fly across a panel in several lanes. */
export class CommonBulletScreen extends ComponentBasis {
  /** Number of messages on the panel. The panel compares it with its limit. */
  bulletNum = 0;
  private readonly minTime: number;
  private readonly maxTime: number;
  /** Messages on the panel, in the order in which they started. */
  private readonly activeBullets: WorldBossBulletChat[] = [];
  private readonly freeBullets: WorldBossBulletChat[] = [];

  static setData(lanes: number, host: UiComponent, start = 0): CommonBulletScreen {
    return new CommonBulletScreen(lanes, host, start);
  }

  private constructor(
    private readonly lanes: number,
    private readonly host: UiComponent,
    start: number,
  ) {
    super();
    this.bulletNum = start;
    const times = TemplateReader.getGameConfig(912018).split(',').map(Number);
    this.minTime = Math.min(...times);
    this.maxTime = Math.max(...times);
  }

  AddBulletCharShow(data: BulletData, kind = CHAT): void {
    const bullet = this.take(data, kind);
    this.bulletNum++;
    bullet.lane = ComFunConfig.randRange(0, this.lanes - 1);
    const previousBullet = this.activeBullets.findLast((other) => other.lane === bullet.lane);
    this.activeBullets.push(bullet);
    const start = this.laneStart(bullet.lane);
    let end = { x: this.host.width - stage.width, y: start.y };
    let time = ComFunConfig.randRange(this.minTime, this.maxTime);
    bullet.delay = 0;
    if (kind === CHAT) {
      bullet.setXY(start.x, start.y);
      const point = this.host.findChild(`g_bulletPoint1_${bullet.lane}`);
      if (point) end = { x: point.x, y: point.y };
    } else {
      const speed = Number(TemplateReader.getTemplateById(TemplateReader.NOTICE, data.noticeId)?.ani_type) || 0;
      if (speed > 0) {
        time = (stage.width / speed) * 1000;
        bullet.delay = this.delayAfter(previousBullet, speed);
      }
      bullet.setXY(stage.width, start.y);
      // Move further by the length of the notice, so that its end leaves the screen too. Keep the speed.
      const distance = stage.width - end.x;
      end.x -= bullet.width;
      time *= (distance + bullet.width) / distance;
    }
    Tween.to(bullet, end, time, Ease.linear, Callback.of(this, this.removeBullet, [bullet]), bullet.delay);
  }

  /** Adds a message that stays at the start of a random lane and does not fly. */
  addAry(data: BulletData, kind = CHAT): void {
    const bullet = new WorldBossBulletChat();
    bullet.setData(data, kind);
    bullet.lane = ComFunConfig.randRange(0, this.lanes - 1);
    const start = this.laneStart(bullet.lane);
    bullet.setXY(start.x, start.y);
    this.host.addChild(bullet);
    this.activeBullets.push(bullet);
    this.bulletNum++;
  }

  resetBulletNum(count: number): void {
    this.bulletNum = count;
  }

  /** Removes all messages. With `mode` 0 their components are kept for reuse, otherwise they are disposed. */
  clearBullet(mode = 0): void {
    for (const bullet of this.activeBullets.splice(0)) {
      Tween.clearAll(bullet);
      bullet.visible = false;
      if (mode === 0) this.freeBullets.push(bullet);
      else bullet.dispose();
    }
  }

  private take(data: BulletData, kind: number): WorldBossBulletChat {
    const bullet = (kind === CHAT && this.freeBullets.pop()) || new WorldBossBulletChat();
    bullet.visible = true;
    bullet.setData(data, kind);
    if (!bullet.parent) this.host.addChild(bullet);
    return bullet;
  }

  private laneStart(lane: number): { x: number; y: number } {
    const point = this.host.findChild(`g_bulletPoint${lane}`);
    return { x: point?.x ?? stage.width, y: point?.y ?? 0 };
  }

  /** Milliseconds until the previous notice on the lane is completely on the screen. */
  private delayAfter(before: WorldBossBulletChat | undefined, speed: number): number {
    if (!before) return 0;
    const x = Math.abs(before.x);
    return x > stage.width - before.width ? ((x + before.width - stage.width) / speed) * 1000 + before.delay : 0;
  }

  private removeBullet(bullet: WorldBossBulletChat): void {
    this.activeBullets.splice(this.activeBullets.indexOf(bullet), 1);
    this.bulletNum--;
    bullet.visible = false;
    if (bullet.kind === NOTICE) bullet.dispose();
    else this.freeBullets.push(bullet);
  }
}
