import { ResConfig } from '../../core/ResConfig';
import type { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import { Skeleton } from '../../engine/Skeleton';
import { SkeletonTemplate } from '../../engine/SkeletonTemplate';
import { timer } from '../../engine/Timers';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleMountData } from '../sim/BattleMountData';
import type { SkillPlayData } from '../sim/SkillPlayData';
import { BattleMountUnit } from './BattleMountUnit';
import type { BattleEvents } from './BattleEvents';
import type { BattleStage } from './BattleStage';
import { BattleViewConfig } from './BattleViewConfig';
import { isOnLeft } from './sides';
import { ShakeCamera } from './ShakeCamera';
import { type Way, startHorse, wayFrom } from './mountWays';

const POOL_KEY = 'mountSkillPlay';
/** The skeletons of animals by the addresses of their files. */
const templates = new Map<string, SkeletonTemplate>();
const MODEL_FROM_FRAMES = 1;
const REPEAT_FOREVER = 0;
/** Time from the arrival of the last animal to the end of the charge. */
const END_MS = 20;

/**
 * Shows how a mount charges over the field when it casts its power skill (which needs full morale): one animal runs
 * from each start point of the mount. `_create` adds the animals, `beginRun` starts them, and `complete` ends the
 * charge.
 *
 * Some animals are drawn from single frames, others as skeletons. If a skeleton still has to be loaded, `templetCom`
 * adds it later and calls `beginRun` again.
 */
export class MountSkillPlay {
  static playArr: MountSkillPlay[] = [];

  playCtrl: BattleEvents | null = null;
  stage!: BattleStage;
  mountData!: BattleMountData;
  skillPlayArr: SkillPlayData[] = [];
  /** The caller's function. Runs when the animals have arrived, but not if `clearAll` ends the charge. */
  _complete: Callback | null = null;
  /** The animals on the field, drawn from single frames or as skeletons. */
  mountArr: (BattleMountUnit | Skeleton)[] = [];
  /**
   * The ways of the animals. `dataArr[i]` belongs to `mountArr[i]`: all skeletons of a charge come from the same file,
   * so they are added in the order of their ways.
   */
  dataArr: Way[] = [];
  /** Address of the skeletons' file. */
  templetUrl = '';
  /** False while a charge is shown: from `_create` to `recover`. */
  recoverFlag = true;
  /** Number of the current charge of this instance. A skeleton that arrives for an earlier charge must be ignored. */
  private chargeNumber = 0;

  /** Lets the mount charge over the field. Several charges can be shown at the same time. */
  static play(
    playCtrl: BattleEvents | null,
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

  /** Whether an animal is on the field, so that the charge can begin. */
  get loadCom(): boolean {
    return this.mountArr.length > 0;
  }

  /** Prepares this instance for a charge, in which the mount's animals run over the field, and begins it. */
  _create(
    playCtrl: BattleEvents | null,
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
    // One animal runs from each start point that the mount uses.
    for (const pointNumber of mount.mountPosIndex) {
      const way = wayFrom(Number(pointNumber), mount, stage.battleData!);
      if (mount.model === MODEL_FROM_FRAMES) this.addFrames(way);
      else this.addSkeleton(way);
    }
    QF_SoundManager.playOtherSound(mount.audio, '', REPEAT_FOREVER);
    this.beginRun();
    MountSkillPlay.playArr.push(this);
  }

  /** Adds an animal that is drawn from single frames. */
  private addFrames(way: Way): void {
    const horse = BattleMountUnit.create(this.stage.mountLayer, this.mountData.defId);
    if (!horse) return;
    horse.init(this.mountData);
    horse.position.set(way.x, way.y);
    horse.behavior = BattleConfig.UNIT_BEHAVIOR_RUN;
    this.stage.mountLayer.addChild(horse);
    this.mountArr.push(horse);
    this.dataArr.push(way);
  }

  /** Adds an animal with a skeleton animation, which may still have to be loaded. */
  private addSkeleton(way: Way): void {
    this.dataArr.push(way);
    this.templetUrl = ResConfig.getHorseSkUrl(this.mountData.defId);
    const template = templateOf(this.templetUrl);
    const { chargeNumber: charge } = this;
    const isLoaded = !!template.file;
    if (isLoaded) this.templetCom(template, charge);
    else template.once('complete', this, () => this.templetCom(template, charge));
  }

  /**
   * A skeleton animation is loaded: adds the animal and lets it run. Does nothing if the charge for which it was loaded
   * has ended meanwhile.
   */
  templetCom(template: SkeletonTemplate, charge: number): void {
    const isChargeOver = charge !== this.chargeNumber;
    if (isChargeOver) return;
    const horse = new Skeleton(template);
    this.stage.mountSkLayer.node.addChild(horse);
    horse.position.set(BattleViewConfig.WIDTH / 2, BattleViewConfig.HEIGHT / 2);
    horse.events.on('label', this, this.playSKEvent);
    // The first animation shows the animal from behind, the second one from the front.
    horse.play(isOnLeft(this.mountData.isAtt) ? 'beimian' : 'zhengmian', false);
    this.mountArr.push(horse);
    this.beginRun();
  }

  /**
   * Starts the animals that are loaded. The charge ends shortly after the last one has arrived. Each skeleton that is
   * loaded later calls this method again, and a new timer replaces the one for the end. `startHorse` only sets the speed
   * of a skeleton, so those that already run are not started anew.
   */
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

  /** Called when the animals have arrived: ends the charge and informs the caller. */
  complete(): void {
    // `recover` clears `_complete`.
    const complete = this._complete;
    this.recover();
    complete?.run();
  }

  /** Removes the animals and returns this instance to the pool. `cancelEnd` also cancels the pending `complete`. */
  recover(cancelEnd = false): void {
    if (this.recoverFlag) return;
    this.recoverFlag = true;
    this.chargeNumber++;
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

/** The skeleton in a file, which may still be loading. Each file is loaded only once. */
function templateOf(url: string): SkeletonTemplate {
  const knownTemplate = templates.get(url);
  if (knownTemplate) return knownTemplate;
  const template = new SkeletonTemplate();
  templates.set(url, template);
  template.once('error', null, () => templates.delete(url));
  template.load(url);
  return template;
}
