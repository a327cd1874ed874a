import type { Container } from 'pixi.js';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleAniBase } from './BattleAniBase';
import type { BattleStage } from './BattleStage';
import { BattleText } from './BattleText';
import { BattleViewConfig as View } from './BattleViewConfig';

type TextItem = [kind: number, text: string | number, scale: number];

const MS_BETWEEN_TEXTS = 200;
const PIXELS_BETWEEN_GLYPHS = -6;

/** Shows floating numbers and words over units. Several texts over the same unit are shown one after another. */
export class BattleTextPlay {
  /** Default layer for texts whose caller gives no layer. */
  static parent: Container | null = null;
  private static readonly unitTxtWaitPlay = new Map<string, TextItem[]>();

  static addTxt(
    parent: Container | null,
    kind: number,
    text: string | number,
    scale: number,
    x: number,
    y: number,
    gap = 0,
    animate = true,
  ): void {
    if (!parent) return;
    const drawn = BattleText.getText(kind, text, gap, scale);
    drawn.pivot.set(drawn.diswidth / 2, 0);
    drawn.position.set(x, y);
    parent.addChild(drawn);
    const half = scale < 1 ? 0.5 : 1;
    const end = Callback.of(null, BattleTextPlay.onePlayEnd, [drawn]);
    if (kind === BattleText.TEXT_NUM_CRIT && animate) {
      const first = View.TEXT_PLAY_CRIT_SCALE1 * scale;
      drawn.scaleBoth = first;
      Tween.to(
        drawn,
        { y: y + View.TEXT_PLAY_CRIT_OFFSET_Y1 * half, scaleBoth: View.TEXT_PLAY_CRIT_SCALE2 * scale },
        View.TEXT_PLAY_CRIT_T1,
        Ease.cubicOut,
      );
      Tween.to(
        drawn,
        { y: y + View.TEXT_PLAY_CRIT_OFFSET_Y2 * half, alpha: 0, scaleBoth: first },
        View.TEXT_PLAY_CRIT_T2,
        undefined,
        end,
        View.TEXT_PLAY_CRIT_T1,
      );
      return;
    }
    drawn.scaleBoth = scale;
    Tween.to(drawn, { y: y + View.TEXT_PLAY_OFFSET_Y1 * half }, View.TEXT_PLAY_T1);
    Tween.to(
      drawn,
      { y: y + View.TEXT_PLAY_OFFSET_Y2 * half, alpha: 0 },
      View.TEXT_PLAY_T3,
      undefined,
      end,
      View.TEXT_PLAY_T2,
    );
  }

  static play(stage: BattleStage, parent: Container | null, ani: BattleAniBase, items: TextItem[]): void {
    const { index } = ani;
    const waiting = BattleTextPlay.unitTxtWaitPlay.get(index);
    if (waiting) waiting.push(...items);
    else BattleTextPlay.unitTxtWaitPlay.set(index, [...items]);
    BattleTextPlay.playOneText(parent, stage, index);
  }

  static deleteAll(): void {
    BattleTextPlay.unitTxtWaitPlay.clear();
  }

  static onePlayEnd(text: BattleText): void {
    text.removeFromParent();
    text.clear();
  }

  /**
   * Returns the text for a hit: the change of hit points or, without `prop`, only the picture for `kind` (such as
   * "dodged").
   */
  static getSkillText(
    kind: number,
    _crit: boolean,
    prop: Record<string, number | undefined> | null | undefined,
    scale: number,
  ): TextItem[] {
    if (!prop) return [[kind, '', scale]];
    if (prop.hp === undefined) return [];
    const change = Math.trunc(prop.hp) + 0;
    return [[kind, change > 0 ? `+${change}` : String(change), scale]];
  }

  static getBuffText(
    kind: number,
    record: Record<string, number | undefined>,
    _ignored: unknown,
    scale: number,
  ): TextItem[] {
    return Object.entries(record)
      .filter(([, value]) => value !== undefined)
      .map(([key, value]) => {
        if (key === 'hp' || key === 'protect') return [kind, String(Math.trunc(Math.abs(value!))), scale];
        return [kind, key === 'nodmg' ? '' : `${TemplateReader.getPropertyToName(key) || key}${value}`, scale];
      });
  }

  static getText(word: string): TextItem[] {
    return [[BattleText.TEXT_BUFF, word, 1]];
  }

  private static playOneText(parent: Container | null, stage: BattleStage, index: string): void {
    const waiting = BattleTextPlay.unitTxtWaitPlay.get(index);
    const item = waiting?.shift();
    if (!waiting || !item) return;
    const ani = stage.getUnitByIndex(index);
    if (ani?.data) {
      const [kind, text, scale] = item;
      const lift =
        ani.data.type === BattleConfig.UNIT_TYPE_HERO ? View.TEXT_PLAY_OFFSET_H_Y : View.TEXT_PLAY_OFFSET_S_Y;
      BattleTextPlay.addTxt(
        parent ?? BattleTextPlay.parent,
        kind,
        text,
        scale,
        ani.x,
        ani.y + lift,
        PIXELS_BETWEEN_GLYPHS,
      );
    }
    if (waiting.length)
      timer.once(MS_BETWEEN_TEXTS, BattleTextPlay, BattleTextPlay.playOneText, [parent, stage, index], false);
    else BattleTextPlay.unitTxtWaitPlay.delete(index);
  }
}
