import type { Container } from 'pixi.js';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { BattleConfig } from '../sim/BattleConfig';
import * as combatTexts from './combatTexts';
import type { BattleAniBase } from './BattleAniBase';
import type { BattleStage } from './BattleStage';
import { BattleText } from './BattleText';
import { BattleViewConfig as View } from './BattleViewConfig';
import type { TextItem } from './combatTexts';

const MS_BETWEEN_TEXTS = 200;
const PIXELS_BETWEEN_GLYPHS = -6;

/**
 * Shows floating numbers and words. `play` shows texts over a unit, one after another, and `addTxt` shows a single text
 * at any place.
 */
export class BattleTextPlay {
  /** Default layer for texts whose caller gives no layer. */
  static parent: Container | null = null;
  /** The texts that each unit, by its `index`, has not shown yet. */
  private static readonly unitTxtWaitPlay = new Map<string, TextItem[]>();

  static readonly getSkillText = combatTexts.getSkillText;
  static readonly getBuffText = combatTexts.getBuffText;
  static readonly getText = combatTexts.getText;

  /** Shows a text that rises and fades out. Critical hits also grow on their way. */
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
    const textOnScreen = BattleText.getText(kind, text, gap, scale);
    textOnScreen.pivot.set(textOnScreen.diswidth / 2, 0);
    textOnScreen.position.set(x, y);
    parent.addChild(textOnScreen);
    const isCritical = kind === BattleText.TEXT_NUM_CRIT || kind === BattleText.TEXT_NUM_CRIT_ENEMY;
    if (isCritical && animate) flyCritical(textOnScreen, scale);
    else fly(textOnScreen, scale);
  }

  /** Shows texts over a unit, after those that already wait for it. */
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

  /** Shows the next text that waits for a unit, and the following ones at intervals. */
  private static playOneText(parent: Container | null, stage: BattleStage, index: string): void {
    const waiting = BattleTextPlay.unitTxtWaitPlay.get(index);
    const next = waiting?.shift();
    if (!waiting || !next) return;
    const ani = stage.getUnitByIndex(index);
    // Texts of a unit that has left the field are not shown.
    const isOnField = !!ani?.data;
    if (isOnField) showOver(ani, next, parent ?? BattleTextPlay.parent);
    // `false` keeps the timers of other units.
    if (waiting.length)
      timer.once(MS_BETWEEN_TEXTS, BattleTextPlay, BattleTextPlay.playOneText, [parent, stage, index], false);
    else BattleTextPlay.unitTxtWaitPlay.delete(index);
  }
}

function showOver(ani: BattleAniBase, [kind, text, scale]: TextItem, layer: Container | null): void {
  const isHero = ani.data!.type === BattleConfig.UNIT_TYPE_HERO;
  const y = ani.y + (isHero ? View.TEXT_PLAY_OFFSET_H_Y : View.TEXT_PLAY_OFFSET_S_Y);
  BattleTextPlay.addTxt(layer, kind, text, scale, ani.x, y, PIXELS_BETWEEN_GLYPHS);
}

/** Small texts rise only half as far. */
const heightFactor = (scale: number): number => (scale < 1 ? 0.5 : 1);

const removal = (text: BattleText): Callback => Callback.of(null, BattleTextPlay.onePlayEnd, [text]);

/** The text rises, stays for a moment, and then fades out while it rises further. */
function fly(text: BattleText, scale: number): void {
  const { y } = text;
  const factor = heightFactor(scale);
  text.scaleBoth = scale;
  Tween.to(text, { y: y + View.TEXT_PLAY_OFFSET_Y1 * factor }, View.TEXT_PLAY_T1);
  const end = { y: y + View.TEXT_PLAY_OFFSET_Y2 * factor, alpha: 0 };
  Tween.to(text, end, View.TEXT_PLAY_T3, undefined, removal(text), View.TEXT_PLAY_T2);
}

/** The text grows while it rises, and shrinks again while it fades out. */
function flyCritical(text: BattleText, scale: number): void {
  const { y: startY } = text;
  const factor = heightFactor(scale);
  const { TEXT_PLAY_CRIT_T1: growMs, TEXT_PLAY_CRIT_T2: fadeMs } = View;
  const [smallScale, largeScale] = [View.TEXT_PLAY_CRIT_SCALE1 * scale, View.TEXT_PLAY_CRIT_SCALE2 * scale];
  text.scaleBoth = smallScale;
  const largest = { y: startY + View.TEXT_PLAY_CRIT_OFFSET_Y1 * factor, scaleBoth: largeScale };
  Tween.to(text, largest, growMs, Ease.cubicOut);
  const end = { y: startY + View.TEXT_PLAY_CRIT_OFFSET_Y2 * factor, alpha: 0, scaleBoth: smallScale };
  // Begins when the text is at its largest.
  Tween.to(text, end, fadeMs, undefined, removal(text), growMs);
}
