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
const SKELETON_CHARGE_MS = 4000;
/** Time from the arrival of the last animal to the end of the charge. */
const END_MS = 20;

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

  /** Lets the mount charge over the field. Several charges can be shown at the same time. */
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

  /** Prepares this instance for a charge and begins it. */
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
    // `templetCom` ignores animations that were requested for an earlier charge.
    this.chargeNumber++;
    this.addHorses();
    QF_SoundManager.playOtherSound(mount.audio, '', REPEAT_FOREVER);
    this.beginRun();
    MountSkillPlay.playArr.push(this);
  }

  /** Adds all animals of the charge. */
  private addHorses(): void {
    const { mountData: mount } = this;
    for (const pointNumber of mount.mountPosIndex) {
      const way = this.wayFrom(Number(pointNumber));
      if (mount.model === MODEL_FROM_FRAMES) this.addFrames(way);
      else {
        this.dataArr.push(way);
        this.addSkeleton();
      }
    }
  }

  /** Way over the field from a start point of the map (the first one is 1). Ways and speeds differ a little. */
  private wayFrom(pointNumber: number): Way {
    const { mountPos: startPoints, mountOffset: charge, mapWidth, mapHeight } = this.stage.battleData!;
    const about = (value: number, deviation: number) =>
      BattleFormula.randomRange(value, -deviation, deviation, Math.random);
    const [pointX, pointY] = (startPoints[pointNumber - 1] ?? '0,0').split(',').map(Number);
    // The points are given for a mount on the left.
    const [x, y, direction] = this.onLeft ? [pointX, pointY, 1] : [mapWidth - pointX, mapHeight - pointY, -1];
    const toX = about(x + direction * charge[0], 2);
    const toY = about(y + direction * charge[1], 2);
    return [x, y, toX, toY, about(this.mountData.mountSpd, 20)];
  }

  /** Adds an animal that is drawn from single frames. */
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

  /** Adds an animal with a skeleton animation, which may still have to be loaded. */
  private addSkeleton(): void {
    const url = ResConfig.getHorseSkUrl(this.mountData.defId);
    this.templetUrl = url;
    const knownTemplate = MountSkillPlay.templets.get(url);
    const template = knownTemplate ?? new SkeletonTemplate();
    const { chargeNumber } = this;
    const isLoaded = !!template.file;
    if (isLoaded) {
      this.templetCom(template, chargeNumber);
      return;
    }
    template.once('complete', this, () => this.templetCom(template, chargeNumber));
    const isLoading = !!knownTemplate;
    if (isLoading) return;
    MountSkillPlay.templets.set(url, template);
    template.once('error', null, () => MountSkillPlay.templets.delete(url));
    template.load(url);
  }

  /** The skeleton animation is loaded: begins the charge, unless the one that needed it has ended meanwhile. */
  templetCom(template: SkeletonTemplate, requestedBy = this.chargeNumber): void {
    const isStillNeeded = !this.recoverFlag && requestedBy === this.chargeNumber;
    if (!isStillNeeded) return;
    const horse = new Skeleton(template);
    this.stage.mountSkLayer.node.addChild(horse);
    horse.position.set(BattleViewConfig.WIDTH / 2, BattleViewConfig.HEIGHT / 2);
    horse.events.on('label', this, this.playSKEvent);
    // The first animation shows the animal from behind, the second one from the front.
    horse.play(this.onLeft ? 'beimian' : 'zhengmian', false);
    this.mountArr.push(horse);
    this.loadCom = true;
    this.beginRun();
  }

  /** Starts the animals that are loaded. The charge ends shortly after the last one has arrived. */
  beginRun(): void {
    if (!this.loadCom) return;
    const arrivals = this.mountArr.map((horse, i) => {
      const delay = Number(this.mountData.mountTimeOffset[i]) || 0;
      return delay + startHorse(horse, this.dataArr[i], delay);
    });
    timer.once(Math.max(0, ...arrivals) + END_MS, this, this.complete);
  }

  playSKEvent(label: string): void {
    if (label === 'hit') ShakeCamera.ins.init(this.stage);
  }

  complete(): void {
    const complete = this._complete;
    this.recover();
    complete?.run();
  }

  /** Removes the animals and returns this instance to the pool. `cancelEnd` is for a charge that is still running. */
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

/** Lets an animal run after `delay` ms, and returns the duration of its run in ms. */
function startHorse(horse: BattleMountUnit | Skeleton, [, , x, y, speed]: Way, delay: number): number {
  const distance = BattleFormula.calcDistance(horse.x, horse.y, x, y);
  const runMs = Math.ceil(((distance / speed) * 1000) / BattleConfig.PLAY_SPEED_NOW);
  if (horse instanceof BattleMountUnit) {
    Tween.to(horse, { x, y }, runMs, undefined, undefined, delay);
    return runMs;
  }
  // The skeleton animation itself contains the way over the field. A short charge plays it faster.
  const animationMs = 2 * runMs;
  horse.playbackRate = Math.max(1, Math.round(SKELETON_CHARGE_MS / animationMs));
  return animationMs;
}
