import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { BattleAniBase } from './BattleAniBase';
import { BattleDis } from './BattleDis';
import { isOnLeft } from './sides';

const POOL_KEY = 'BattleBuffText';
const TIMES_TEXT = 104019;
/** Width of the arrow in front of the name, with a gap. */
const ARROW_WIDTH = 19;
const GROW_MS = 100;
const STAY_MS = 500;
const FADE_MS = 200;

/** Page numbers of the UI controller "c_type". */
enum Arrow {
  GREEN_UP,
  RED_DOWN,
  NONE,
}

/** The name of a buff over a unit. Several names over one unit are shown one after another. */
export class BattleBuffText extends BattleDis<UiOf<'Battle/Com_battlewords'>> {
  private static readonly playingMap = new Map<number, BattleBuffText>();
  private static readonly waitingMap = new Map<number, BattleBuffText[]>();

  uni_c = 0;
  parent: UiComponent | null = null;

  constructor() {
    super();
    this.disobject = UiPackage.createComponent('Battle/Com_battlewords')!;
    this.disobject.touchable = false;
  }

  /**
   * Shows the name of a buff (`row`) over a unit. Some names have an arrow, which points down for a harmful buff, and
   * some the number (`count`) of buffs.
   */
  static play(
    parent: UiComponent,
    row: RowOf<typeof TemplateReader.BATTLE_WORDS>,
    isHarm: number | boolean,
    count: number,
    ani: BattleAniBase,
  ): void {
    const word = Pool.take(POOL_KEY, () => new BattleBuffText());
    word.markInUse();
    const isHarmful = Number(isHarm) === 1;
    const arrow = isHarmful ? Arrow.RED_DOWN : Arrow.GREEN_UP;
    word.disobject.getController('c_type').selectedIndex = row.isarrow === 1 ? arrow : Arrow.NONE;
    const times = row.iscount === 1 ? TemplateReader.getLanguageById2(TIMES_TEXT, count) : '';
    const text = word.disobject.getChild('text_word1');
    text.text = `${row.showwords}${times}`;
    word.disobject.getChild('gp_arrow').x = (text.width - text.textWidth) / 2 - ARROW_WIDTH;
    word.ani = ani;
    word.parent = parent;
    // `uni_c` is the number of the unit. Names over the same unit are shown one after another.
    word.uni_c = ani.data?.uni_c ?? 0;
    word.showOrWait();
  }

  /** Waits while another name is shown over the same unit. */
  private showOrWait(): void {
    const { uni_c: unit } = this;
    if (!BattleBuffText.playingMap.has(unit)) {
      this.show();
      return;
    }
    const waiting = BattleBuffText.waitingMap.get(unit);
    if (waiting) waiting.push(this);
    else BattleBuffText.waitingMap.set(unit, [this]);
  }

  static override cleanAll(): void {
    const words = [...BattleBuffText.playingMap.values(), ...[...BattleBuffText.waitingMap.values()].flat()];
    BattleBuffText.playingMap.clear();
    BattleBuffText.waitingMap.clear();
    for (const word of words) word.clean();
  }

  /** Removes the name from the screen and resets it, because these objects are reused. */
  clean(): void {
    if (!this.markUnused()) return;
    timer.clearAll(this);
    Tween.clearAll(this.disobject);
    this.parent = null;
    this.ani = null;
    this.uni_c = 0;
    this.disobject.alpha = 1;
    this.disobject.setScale(1, 1);
    this.disobject.removeFromParent();
    Pool.recover(POOL_KEY, this);
  }

  /** The name rises from the unit's feet to its middle while it grows, stays for a moment, and fades out. */
  private show(): void {
    const { ani, disobject: view } = this;
    // The figure may have been removed while the name was waiting.
    if (!ani?.data || !this.parent) {
      this.end();
      return;
    }
    BattleBuffText.playingMap.set(this.uni_c, this);
    // The name ends or begins at the unit, on the side that is turned away from the enemy, so that the face stays
    // visible.
    view.setPivot(isOnLeft(ani.data.isAtt) ? 1 : 0, 1, true);
    view.setXY(ani.x, ani.y);
    this.parent.addChild(view);
    const middle = ani.y - ani.figureHeight / 2;
    Tween.to(view, { scaleX: 1.3, scaleY: 1.3, y: middle }, GROW_MS, undefined, Callback.of(this, this.stay));
  }

  private stay(): void {
    timer.once(STAY_MS, this, this.fade);
  }

  private fade(): void {
    const { disobject: view } = this;
    Tween.to(view, { alpha: 0, scaleX: 1, scaleY: 1, y: view.y - 50 }, FADE_MS, undefined, Callback.of(this, this.end));
  }

  /** Shows the next name that waits for the same unit. */
  private end(): void {
    const { uni_c: unit } = this;
    BattleBuffText.playingMap.delete(unit);
    const waiting = BattleBuffText.waitingMap.get(unit);
    const next = waiting?.shift();
    if (waiting && !waiting.length) BattleBuffText.waitingMap.delete(unit);
    this.clean();
    next?.show();
  }
}
