import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { BattleAniBase } from './BattleAniBase';
import { BattleDis } from './BattleDis';

const POOL_KEY = 'BattleBuffText';
const TIMES_TEXT = 104019;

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
    this.disobject.setPivot(0.5, 1, true);
  }

  static play(
    parent: UiComponent,
    row: RowOf<typeof TemplateReader.BATTLE_WORDS>,
    isHarm: number | boolean,
    count: number,
    ani: BattleAniBase,
  ): void {
    const word = Pool.take(POOL_KEY, () => new BattleBuffText());
    word.markInUse();
    word.disobject.getController('c_type').selectedIndex = row.isarrow !== 1 ? 2 : Number(isHarm) === 1 ? 1 : 0;
    word.disobject.getChild('text_word1').text =
      `${row.showwords}${row.iscount === 1 ? TemplateReader.getLanguageById2(TIMES_TEXT, count) : ''}`;
    word.ani = ani;
    word.uni_c = ani.data?.uni_c ?? 0;
    word.parent = parent;
    if (!BattleBuffText.playingMap.has(word.uni_c)) {
      word.show();
      return;
    }
    const waiting = BattleBuffText.waitingMap.get(word.uni_c);
    if (waiting) waiting.push(word);
    else BattleBuffText.waitingMap.set(word.uni_c, [word]);
  }

  static override cleanAll(): void {
    const words = [...BattleBuffText.playingMap.values(), ...[...BattleBuffText.waitingMap.values()].flat()];
    BattleBuffText.playingMap.clear();
    BattleBuffText.waitingMap.clear();
    for (const word of words) word.clean();
  }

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

  private show(): void {
    const { ani, disobject: view } = this;
    if (!ani?.data || !this.parent) {
      this.end();
      return;
    }
    BattleBuffText.playingMap.set(this.uni_c, this);
    const height = ani.data.height * ani.baseScale;
    view.setXY(ani.x, ani.y);
    this.parent.addChild(view);
    Tween.to(view, { scaleX: 1.3, scaleY: 1.3, y: ani.y - height / 2 }, 100, undefined, Callback.of(this, this.stay));
  }

  private stay(): void {
    timer.once(500, this, this.fade);
  }

  private fade(): void {
    const { disobject: view } = this;
    Tween.to(view, { alpha: 0, scaleX: 1, scaleY: 1, y: view.y - 50 }, 200, undefined, Callback.of(this, this.end));
  }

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
