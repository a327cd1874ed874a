import { type Container, Text } from 'pixi.js';
import { Callback } from '../../engine/Callback';
import { Skeleton } from '../../engine/Skeleton';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { facesFor } from '../../engine/ui/faces';
import { UiConfig } from '../../engine/ui/UiConfig';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import type { BattleZhanguData } from '../sim/BattleZhanguData';
import type { BattleAniBase } from './BattleAniBase';
import type { BattleStage } from './BattleStage';
import { gainTexts, gainsOf } from './drumGains';

const BEAT_MS = 6000;
const DRUMS_SOUND = 151;
/** The sound lasts two seconds. */
const SOUND_ROUNDS = 3;
const TEXT_MS = 300;
const FLY_MS = 800;
const MAX_START_DELAY_MS = 500;

/**
 * Shows the war drums of both sides at the beginning of a wave, and the attributes that they raise over the units.
 * `zhanguInit` places the drums on the field, and `playZhangu` lets them beat.
 */
export class BattleZhangu {
  sprite: Container | null = null;
  data: BattleData | null = null;
  stage: BattleStage | null = null;
  /** Figures of the drums: 1 is that of the attackers, 2 that of the defenders. */
  spine_zhangu1: Skeleton | null = null;
  spine_zhangu2: Skeleton | null = null;
  /** Texts that can be used again, and those that are rising now, by their numbers. */
  readonly zhanguTxtPool: Text[] = [];
  readonly zhanguTxtMap = new Map<number, Text>();
  /** Number of the next text that `zhanguPropTxtFly` shows. */
  zhanguIndex = 0;

  init(sprite: Container, data: BattleData, stage: BattleStage): void {
    this.sprite = sprite;
    this.data = data;
    this.stage = stage;
  }

  zhanguInit(): void {
    const { atkBaseNow, defBaseNow, zhanguPos } = this.data!;
    this.spine_zhangu1 = this.place(this.spine_zhangu1, atkBaseNow.zhangu, zhanguPos[0]);
    this.spine_zhangu2 = this.place(this.spine_zhangu2, defBaseNow.zhangu, zhanguPos[1]);
  }

  /** Places the figure of a side's drum on the field. The drum does not beat yet. Sides without a drum show none. */
  private place(oldFigure: Skeleton | null, drum: BattleZhanguData | undefined, [x, y]: number[] = [0, 0]): Skeleton {
    const figure = oldFigure ?? new Skeleton();
    if (figure.parent !== this.sprite) this.sprite!.addChild(figure);
    figure.position.set(x, y);
    figure.visible = !!drum;

    const showResting = () => this.showResting(figure);
    // An earlier battle may have requested the file, so that it is still being loaded.
    const wasRequested = !!figure.template;
    if (figure.ready) showResting();
    else if (!wasRequested) figure.load(BattleConfig.ZHANGU_SK_RES, Callback.of(this, showResting));
    return figure;
  }

  /** Shows a drum that does not beat. */
  private showResting(skeleton: Skeleton): void {
    // While the file was loading, another battle may have begun, with other drums.
    const isDefenders = skeleton === this.spine_zhangu2;
    const currentDrum = isDefenders ? this.data?.defBaseNow.zhangu : this.data?.atkBaseNow.zhangu;
    if (currentDrum) skeleton.showPose(String(currentDrum.spineact));
  }

  /** Both sides beat their war drums (`zhangu`) for a few seconds, and texts show what the units gain. */
  playZhangu(): void {
    timer.once(BEAT_MS, this, this.playZhanguEnd);
    this.zhanguIndex = 0;
    const { atkBaseNow, defBaseNow } = this.data!;
    if (atkBaseNow.zhangu || defBaseNow.zhangu) QF_SoundManager.playOtherSound(DRUMS_SOUND, '', SOUND_ROUNDS);
    for (const [skeleton, drum] of [
      [this.spine_zhangu1, atkBaseNow.zhangu],
      [this.spine_zhangu2, defBaseNow.zhangu],
    ] as const) {
      if (!drum) continue;
      skeleton?.play(String(drum.spineact), true);
      this.playZhanguPropTxt(drum);
    }
  }

  playZhanguEnd(): void {
    this.stopZhangu();
  }

  /** Shows over each unit of the drum's side what it gains, one text after another. */
  playZhanguPropTxt(drum: BattleZhanguData): void {
    const gains = gainsOf(drum);
    for (const ani of this.stage!.totalDisArr) {
      const unit = ani.data;
      if (!unit?.armyMain || unit.isAtt !== drum.isAtt) continue;
      // The texts over different units do not appear at the same time.
      let delay = Math.round(MAX_START_DELAY_MS * Math.random());
      for (const text of gainTexts(unit, gains)) {
        delay += TEXT_MS;
        // `false` keeps the timers of the other texts.
        timer.once(delay, this, this.zhanguPropTxtFly, [ani, text], false);
      }
    }
  }

  /** Shows a text that rises from a unit and fades out. */
  zhanguPropTxtFly(ani: BattleAniBase, text: string): void {
    const field = this.zhanguTxtPool.pop() ?? this.newText();
    const number = this.zhanguIndex++;
    field.text = text;
    field.visible = true;
    field.alpha = 1;
    field.position.set(ani.x, ani.y - 100);
    this.zhanguTxtMap.set(number, field);
    Tween.to(field, { y: field.y - 100, alpha: 0 }, FLY_MS, undefined, Callback.of(this, this.flown, [number]));
  }

  stopZhangu(): void {
    for (const drum of [this.spine_zhangu1, this.spine_zhangu2]) {
      if (!drum) continue;
      drum.stop();
      drum.visible = false;
    }
    QF_SoundManager.stopOtherSound(DRUMS_SOUND);
    timer.clear(this, this.playZhanguEnd);
  }

  clean(): void {
    this.stopZhangu();
    timer.clear(this, this.zhanguPropTxtFly);
    for (const number of [...this.zhanguTxtMap.keys()]) this.flown(number);
  }

  /** Called when a text has risen: hides it, and keeps it for the next one. */
  private flown(number: number): void {
    const field = this.zhanguTxtMap.get(number);
    if (!field) return;
    this.zhanguTxtMap.delete(number);
    Tween.clearAll(field);
    field.visible = false;
    this.zhanguTxtPool.push(field);
  }

  /** Creates a text for an attribute that a drum raises. */
  private newText(): Text {
    const field = new Text({
      anchor: { x: 0.5, y: 0 },
      style: {
        fontFamily: facesFor(UiConfig.boldFont, ''),
        fontSize: 18,
        fill: '#FFff00',
        stroke: { color: '#000000', width: 2 },
      },
    });
    return this.stage!.textLayer.node.addChild(field);
  }
}
