import { type Container, Text } from 'pixi.js';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Skeleton } from '../../engine/Skeleton';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { facesFor } from '../../engine/ui/faces';
import { UiConfig } from '../../engine/ui/UiConfig';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleZhanguData } from '../sim/BattleZhanguData';
import type { BattleAniBase } from './BattleAniBase';
import type { BattleStage } from './BattleStage';

const BEAT_MS = 6000;
const TEXT_MS = 300;
const FLY_MS = 800;
const MAX_START_DELAY_MS = 500;

/** Shows the war drums of both sides at the beginning of a wave, and the attributes that they raise over the units. */
export class BattleZhangu {
  sprite: Container | null = null;
  data: BattleData | null = null;
  stage: BattleStage | null = null;
  spine_zhangu1: Skeleton | null = null;
  spine_zhangu2: Skeleton | null = null;
  readonly zhanguTxtPool: Text[] = [];
  readonly zhanguTxtMap = new Map<number, Text>();
  zhanguIndex = 0;

  init(sprite: Container, data: BattleData, stage: BattleStage): void {
    this.sprite = sprite;
    this.data = data;
    this.stage = stage;
  }

  zhanguInit(): void {
    const { atkBaseNow, defBaseNow, zhanguPos } = this.data!;
    this.spine_zhangu1 = this.place(this.spine_zhangu1, zhanguPos[0], atkBaseNow.zhangu);
    this.spine_zhangu2 = this.place(this.spine_zhangu2, zhanguPos[1], defBaseNow.zhangu);
  }

  /** Places a side's drum on the field; it does not beat yet. Sides without a drum (`drumData`) show none. */
  private place(drum: Skeleton | null, [x, y]: number[] = [0, 0], drumData: BattleZhanguData | undefined): Skeleton {
    const skeleton = drum ?? new Skeleton();
    if (skeleton.parent !== this.sprite) this.sprite!.addChild(skeleton);
    skeleton.position.set(x, y);
    skeleton.visible = !!drumData;
    if (skeleton.ready) this.showResting(skeleton);
    else if (!skeleton.template)
      skeleton.load(
        BattleConfig.ZHANGU_SK_RES,
        Callback.of(this, () => this.showResting(skeleton)),
      );
    return skeleton;
  }

  /** Shows a drum that does not beat. */
  private showResting(skeleton: Skeleton): void {
    // While the file was loading, another battle may have begun, with other drums.
    const isDefenders = skeleton === this.spine_zhangu2;
    const currentDrum = isDefenders ? this.data?.defBaseNow.zhangu : this.data?.atkBaseNow.zhangu;
    if (currentDrum) skeleton.showPose(String(currentDrum.spineact));
  }

  /** Both sides beat their drums for a few seconds. */
  playZhangu(): void {
    timer.once(BEAT_MS, this, this.playZhanguEnd);
    // Number of the next text that `zhanguPropTxtFly` shows.
    this.zhanguIndex = 0;
    const { atkBaseNow, defBaseNow } = this.data!;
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

  /**
   * Shows over each unit of the drum's side what it gains. The gain of an attribute is divided into several texts
   * (`propani`), one for each beat: attack +30 in three beats appears as three times "Attack +10".
   */
  playZhanguPropTxt(drum: BattleZhanguData): void {
    // "atk_300_20,…": 3 percent more attack, plus 20.
    const attributes = entries(drum.prop, '_');
    // "1:2,2:3": two beats for the first attribute, three for the second.
    const beatsOfAttributes = entries(drum.propani, ':').map(([, beats]) => Number(beats));
    for (const ani of this.stage!.totalDisArr) {
      const unit = ani.data;
      if (!unit?.armyMain || unit.isAtt !== drum.isAtt) continue;
      // The texts over different units do not appear at the same time.
      let delay = Math.round(MAX_START_DELAY_MS * Math.random());
      attributes.forEach(([key, per10000, flat = per10000], i) => {
        const beats = beatsOfAttributes[i] || 0;
        const gain = Number(flat) + shareOf(unit, key, Number(per10000));
        const text = `${TemplateReader.getPropertyToName(key)} +${Math.round(gain / beats)}`;
        for (let beat = 0; beat < beats; beat++) {
          delay += TEXT_MS;
          // `false` keeps the timers of the other texts.
          timer.once(delay, this, this.zhanguPropTxtFly, [ani, text], false);
        }
      });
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
    timer.clear(this, this.playZhanguEnd);
  }

  clean(): void {
    this.stopZhangu();
    timer.clear(this, this.zhanguPropTxtFly);
    for (const number of [...this.zhanguTxtMap.keys()]) this.flown(number);
  }

  private flown(number: number): void {
    const field = this.zhanguTxtMap.get(number);
    if (!field) return;
    this.zhanguTxtMap.delete(number);
    Tween.clearAll(field);
    field.visible = false;
    this.zhanguTxtPool.push(field);
  }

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

const entries = (text: string, separator: string): string[][] => splitList(text).map((entry) => entry.split(separator));

/** A share of an attribute of the unit, given in parts of 10,000. */
function shareOf(unit: BattleUnitData, attribute: string, per10000: number): number {
  const value = Number((unit as BattleUnitData & Record<string, unknown>)[attribute]) || 0;
  return Math.round((value * per10000) / BattleConfig.SKILL_PERCENT_D);
}
