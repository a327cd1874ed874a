import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { stage } from '../../engine/Stage';
import { Tween } from '../../engine/Tween';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { ComponentBasis } from '../framework/ComponentBasis';
import { WorldBossBulletChat, type BulletData } from './WorldBossBulletChat';

const FLIGHT_TIMES_SETTING = 912018;
const CHAT = 0;
const NOTICE = 1;

type Spot = { x: number; y: number };

/** Where a message flies, and its times in milliseconds. */
interface Flight {
  end: Spot;
  duration: number;
  delay: number;
}

/**
 * Messages that fly across a panel in several lanes: chat messages from the start of a lane to its end, and notices
 * across the whole screen. `AddBulletCharShow` starts a message, and `removeBullet` is called when it has left the
 * panel.
 */
export class CommonBulletScreen extends ComponentBasis {
  /** Number of messages on the panel, which compares it with its limit. After `clearBullet`, the panel resets it. */
  bulletNum = 0;
  private readonly minTime: number;
  private readonly maxTime: number;
  /** Messages on the panel, in the order in which they started. */
  private readonly activeBullets: WorldBossBulletChat[] = [];
  /** Invisible components that later chat messages reuse. */
  private readonly freeBullets: WorldBossBulletChat[] = [];

  /** Creates the lanes for messages on the panel `host`. */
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
    // "8000,12000": a message takes a random time between these milliseconds.
    const times = TemplateReader.getGameConfig(FLIGHT_TIMES_SETTING).split(',').map(Number);
    this.minTime = Math.min(...times);
    this.maxTime = Math.max(...times);
  }

  /** Lets a chat message or a notice fly across the panel on a random lane. */
  AddBulletCharShow(data: BulletData, kind = CHAT): void {
    // Chat messages reuse the components of earlier messages.
    const bullet = (kind === CHAT && this.freeBullets.pop()) || new WorldBossBulletChat();
    bullet.visible = true;
    bullet.setData(data, kind);
    if (!bullet.parent) this.host.addChild(bullet);
    this.bulletNum++;

    bullet.lane = ComFunConfig.randRange(0, this.lanes - 1);
    const previousBullet = this.activeBullets.findLast((other) => other.lane === bullet.lane);
    this.activeBullets.push(bullet);
    const randomDuration = ComFunConfig.randRange(this.minTime, this.maxTime);
    const { end, duration, delay } =
      kind === CHAT
        ? this.placeChat(bullet, randomDuration)
        : this.placeNotice(bullet, data.noticeId, previousBullet, randomDuration);
    // The next notice on the lane may have to wait for this one.
    bullet.delay = delay;
    Tween.to(bullet, end, duration, Ease.linear, Callback.of(this, this.removeBullet, [bullet]), delay);
  }

  /** Places a chat message at the start of its lane, from where it flies to the end of the lane. */
  private placeChat(bullet: WorldBossBulletChat, duration: number): Flight {
    const start = this.laneStart(bullet.lane);
    bullet.setXY(start.x, start.y);
    const endPoint = this.host.findChild(`g_bulletPoint1_${bullet.lane}`);
    const laneEnd = endPoint ? { x: endPoint.x, y: endPoint.y } : { x: this.host.width - stage.width, y: start.y };
    // A long message flies on until its last words have left the screen, too.
    const endX = Math.min(laneEnd.x, -bullet.width);
    const msPerPixel = duration / (start.x - laneEnd.x);
    return { end: { x: endX, y: laneEnd.y }, duration: msPerPixel * (start.x - endX), delay: 0 };
  }

  /**
   * Places a notice at the right edge of the screen. Its table row can give a speed. Notices with a speed wait until
   * the previous notice on their lane is completely visible.
   */
  private placeNotice(
    bullet: WorldBossBulletChat,
    noticeId: number | undefined,
    previousBullet: WorldBossBulletChat | undefined,
    randomDuration: number,
  ): Flight {
    const pixelsPerSecond = Number(TemplateReader.getTemplateById(TemplateReader.NOTICE, noticeId)?.ani_type) || 0;
    const hasSpeed = pixelsPerSecond > 0;
    const { y } = this.laneStart(bullet.lane);
    // How much of the previous notice is still beyond the right edge. This notice starts when that part is visible too.
    const hiddenWidth = previousBullet ? Math.abs(previousBullet.x) + previousBullet.width - stage.width : 0;
    const mustWait = hasSpeed && !!previousBullet && hiddenWidth > 0;
    // The previous notice may still be waiting itself.
    const delay = mustWait ? (hiddenWidth / pixelsPerSecond) * 1000 + previousBullet.delay : 0;

    const rightEdge = stage.width;
    // 0 in a panel that is as wide as the stage.
    const leftEdge = this.host.width - stage.width;
    bullet.setXY(rightEdge, y);
    const msToLeftEdge = hasSpeed ? (stage.width / pixelsPerSecond) * 1000 : randomDuration;
    const msPerPixel = msToLeftEdge / (rightEdge - leftEdge);
    // The notice flies on until its end has left the screen, too.
    const endX = leftEdge - bullet.width;
    return { end: { x: endX, y }, duration: msPerPixel * (rightEdge - endX), delay };
  }

  /** Called when a message has left the panel. */
  private removeBullet(bullet: WorldBossBulletChat): void {
    this.activeBullets.splice(this.activeBullets.indexOf(bullet), 1);
    this.bulletNum--;
    bullet.visible = false;
    if (bullet.kind === NOTICE) bullet.dispose();
    else this.freeBullets.push(bullet);
  }

  /** Adds one message that stays at the start of a random lane and does not fly. */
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

  private laneStart(lane: number): Spot {
    const point = this.host.findChild(`g_bulletPoint${lane}`);
    return { x: point?.x ?? stage.width, y: point?.y ?? 0 };
  }
}
