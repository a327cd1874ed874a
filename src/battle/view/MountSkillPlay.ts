import { ResConfig } from '../../core/ResConfig';
import { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import { Skeleton } from '../../engine/Skeleton';
import { SkeletonTemplate } from '../../engine/SkeletonTemplate';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleFormula } from '../sim/BattleFormula';
import type { BattleMountData } from '../sim/BattleMountData';
import type { SkillPlayData } from '../sim/SkillPlayData';
import { BattleMountUnit } from './BattleMountUnit';
import type { BattlePlayControler } from './BattlePlayControler';
import type { BattleStage } from './BattleStage';
import { BattleViewConfig } from './BattleViewConfig';
import { ShakeCamera } from './ShakeCamera';

const POOL_KEY = 'mountSkillPlay';
const MODEL_FROM_FRAMES = 1;
const REPEAT_FOREVER = 0;

type Way = [x: number, y: number, toX: number, toY: number, speed: number];

/** Shows how a mount charges over the field when it casts its power skill (which needs full morale). */
export class MountSkillPlay {
  static playArr: MountSkillPlay[] = [];
  private static readonly templets = new Map<string, SkeletonTemplate>();

  playCtrl: BattlePlayControler | null = null;
  stage!: BattleStage;
  mountData!: BattleMountData;
  skillPlayArr: SkillPlayData[] = [];
  _complete: Callback | null = null;
  dataArr: Way[] = [];
  mountArr: (BattleMountUnit | Skeleton)[] = [];
  loadCom = false;
  templetUrl = '';
  recoverFlag = true;
  /**
   * Number of the current charge. Instances are reused, so a skeleton that was loaded for an earlier charge must be
   * ignored.
   */
  private chargeNumber = 0;

  static play(
    playCtrl: BattlePlayControler | null,
    stage: BattleStage,
    mount: BattleMountData,
    hits: SkillPlayData[],
    complete: Callback | null = null,
  ): MountSkillPlay {
    const player = Pool.take(POOL_KEY, () => new MountSkillPlay());
    player._create(playCtrl, stage, mount, hits, complete);
    return player;
  }

  static clearAll(): void {
    const players = MountSkillPlay.playArr;
    MountSkillPlay.playArr = [];
    for (const player of players) player.recover(true);
  }

  /** Whether the mount's side is on the left of the screen. */
  private get onLeft(): boolean {
    return this.mountData.isAtt !== BattleViewConfig.REVERSE;
  }

  _create(
    playCtrl: BattlePlayControler | null,
    stage: BattleStage,
    mount: BattleMountData,
    hits: SkillPlayData[],
    complete: Callback | null,
  ): void {
    this.playCtrl = playCtrl;
    this.stage = stage;
    this.mountData = mount;
    this.skillPlayArr = hits;
    this._complete = complete;
    this.recoverFlag = false;
    this.loadCom = false;
    this.chargeNumber++;
    this.addHorses();
    QF_SoundManager.playOtherSound(mount.audio, '', REPEAT_FOREVER);
    this.beginRun();
    MountSkillPlay.playArr.push(this);
  }

  private addHorses(): void {
    const { mountData: mount } = this;
    const { mountPos, mountOffset, mapWidth, mapHeight } = this.stage.battleData!;
    const about = (value: number, by: number) => BattleFormula.randomRange(value, -by, by, Math.random);
    for (const place of mount.mountPosIndex) {
      const [px, py] = (mountPos[Number(place) - 1] ?? '0,0').split(',').map(Number);
      const [x, y, side] = this.onLeft ? [px, py, 1] : [mapWidth - px, mapHeight - py, -1];
      const way: Way = [
        x,
        y,
        about(x + side * mountOffset[0], 2),
        about(y + side * mountOffset[1], 2),
        about(mount.mountSpd, 20),
      ];
      if (mount.model === MODEL_FROM_FRAMES) this.addFrames(way);
      else {
        this.dataArr.push(way);
        this.addSkeleton();
      }
    }
  }

  private addFrames(way: Way): void {
    const horse = BattleMountUnit.create(this.stage.mountLayer, this.mountData.defId);
    if (!horse) return;
    this.dataArr.push(way);
    horse.init(this.mountData);
    horse.position.set(way[0], way[1]);
    horse.behavior = BattleConfig.UNIT_BEHAVIOR_RUN;
    this.stage.mountLayer.addChild(horse);
    this.mountArr.push(horse);
    this.loadCom = true;
  }

  private addSkeleton(): void {
    const url = ResConfig.getHorseSkUrl(this.mountData.defId);
    this.templetUrl = url;
    const loading = MountSkillPlay.templets.get(url);
    const template = loading ?? new SkeletonTemplate();
    const { chargeNumber: use } = this;
    if (template.file) {
      this.templetCom(template, use);
      return;
    }
    template.once('complete', this, () => this.templetCom(template, use));
    if (loading) return;
    MountSkillPlay.templets.set(url, template);
    template.once('error', null, () => MountSkillPlay.templets.delete(url));
    template.load(url);
  }

  templetCom(template: SkeletonTemplate, use = this.chargeNumber): void {
    if (this.recoverFlag || use !== this.chargeNumber) return;
    const horse = new Skeleton(template);
    this.stage.mountSkLayer.node.addChild(horse);
    horse.position.set(BattleViewConfig.WIDTH / 2, BattleViewConfig.HEIGHT / 2);
    horse.events.on('label', this, this.playSKEvent);
    horse.play(this.onLeft ? 'beimian' : 'zhengmian', false);
    this.mountArr.push(horse);
    this.loadCom = true;
    this.beginRun();
  }

  beginRun(): void {
    if (!this.loadCom) return;
    let end = 0;
    this.mountArr.forEach((horse, i) => {
      const [, , x, y, speed] = this.dataArr[i];
      const delay = Number(this.mountData.mountTimeOffset[i]) || 0;
      let time = Math.ceil(
        ((BattleFormula.calcDistance(horse.x, horse.y, x, y) / speed) * 1000) / BattleConfig.PLAY_SPEED_NOW,
      );
      if (horse instanceof BattleMountUnit) Tween.to(horse, { x, y }, time, undefined, undefined, delay);
      else {
        time *= 2;
        horse.playbackRate = Math.max(1, Math.round(4000 / time));
      }
      end = Math.max(end, time + delay);
    });
    timer.once(end + 20, this, this.complete);
  }

  playSKEvent(label: string): void {
    if (label === 'hit') ShakeCamera.ins.init(this.stage);
  }

  complete(): void {
    const complete = this._complete;
    this.recover();
    complete?.run();
  }

  recover(cancelEnd = false): void {
    if (this.recoverFlag) return;
    this.recoverFlag = true;
    QF_SoundManager.stopOtherSound(this.mountData.audio);
    if (cancelEnd) timer.clear(this, this.complete);
    for (const horse of this.mountArr) {
      if (horse instanceof BattleMountUnit) horse.recover();
      else horse.destroy();
    }
    this.playCtrl = null;
    this._complete = null;
    this.skillPlayArr = [];
    this.mountArr = [];
    this.dataArr = [];
    MountSkillPlay.playArr = MountSkillPlay.playArr.filter((other) => other !== this);
    Pool.recover(POOL_KEY, this);
  }
}
