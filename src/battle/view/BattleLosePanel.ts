import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SoundType } from '../../core/SoundType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { Skeleton } from '../../engine/Skeleton';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { BattleData } from '../sim/BattleData';
import { PlayType } from '../sim/states';
import type { BattleLosePanelData } from './BattleLosePanelData';
import { BattleViewLogic, type FailEntry } from './BattleViewLogic';
import { loseHints, ownValues, type LoseHint } from './loseHints';

const HINT_NAME_TEXTS: Record<string, TextId> = {
  lvlimit: 108271,
  herolv: 107001,
  herostar: 107002,
  herorank: 107003,
  heroskill: 107004,
  herotalent: 107005,
  armylv: 107006,
  ridelv: 107007,
  buildingboom: Text.PROSPERITY,
  armynum: 107008,
  heronum: 107009,
  godweapen: 301014,
  equipment: 107010,
};
/** Item ids by weak point. A tap on the hint for such a weak point shows where to get the item. */
const ITEMS_OF_HINTS: Record<string, number> = { heronum: 70000, armynum: 121000 };
const MAX_HINTS = 4;
const BAR_ANIMATION_MS = 1000;

type HintRow = UiOf<'Battle/BattleFail.list_faildata_item'>;

/** Window after a defeat: the four weakest points, each with a button to improve it. */
export class BattleLosePanel extends QF_Window<'Battle/BattleFail'> {
  private battle!: BattleData;
  private hints: LoseHint[] = [];
  private chosen: FailEntry | null = null;
  private mc_lose: Skeleton | null = null;

  constructor() {
    super('Battle/BattleFail');
    const { view } = this;
    view.getChild('btn_data').onClick(this, this.openStatistics);
    view.getChild('btn_lineup').onClick(this, this.choose, ['strong']);
    view.getChild('list_faildata').itemRenderer = (index: number, row: HintRow) => this.drawHint(index, row);
  }

  override onDisplay(record: BattleLosePanelData): boolean {
    super.onDisplay(record);
    const battle = record.data;
    this.battle = battle;
    this.chosen = null;
    this.setMaskAlpha(0.6);
    const { view } = this;
    view.setPage('c_state', battle.type === BattleType.COMBAT_TYPE_OFFICER);
    // The server computes the battles for a city office (a player's official post in a city), so the client has no
    // statistics of them.
    view.getChild('btn_data').visible = !SysGameConfig.GUIDE_ONGOING && battle.type !== BattleType.COMBAT_TYPE_OFFICER;
    const activity = ManageBasis.ActivityLogic.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_GETTINGSTRONGER);
    view.getChild('btn_lineup').visible =
      !!activity &&
      battle.type !== BattleType.COMBAT_TYPE_LINEUP &&
      ManageBasis.ActivityLogic.isStart(activity.activityId);
    // Watched battles also get the campaign's type `COMBAT_TYPE_ZX` when they end, so `playType` is checked too.
    if (battle.type === BattleType.COMBAT_TYPE_ZX && battle.playType === PlayType.FIGHT) {
      CharData.m_nZXBattleLosePower = CharData.getTotalPower();
    }
    this.belongingsChanged();
    const rows = view.getChild('list_faildata').children as HintRow[];
    for (const row of rows) row.getChild('lod_0').value = 0;
    QF_SoundManager.playSound(SoundType.OTHER, 'lose');
    this.playDefeat();
    return true;
  }

  /** Computes the hints again, because the player may have got a new hero through one of them. */
  protected override belongingsChanged(): void {
    const { values, heroes } = ownValues(this.battle);
    this.hints = loseHints(values, heroes, CharData.lv).slice(0, MAX_HINTS);
    this.view.getChild('list_faildata').numItems = this.hints.length;
  }

  private playDefeat(): void {
    const place = this.view.getChild('lod_ani_left');
    const play = () => void (this.parent && this.mc_lose?.play('fail', false));
    if (this.mc_lose?.ready) {
      play();
      return;
    }
    if (this.mc_lose) return;
    this.mc_lose = new Skeleton();
    this.mc_lose.position.set(place.x, place.y);
    this.view.node.addChild(this.mc_lose);
    this.mc_lose.load(
      ResConfig.getSpineAni('lose'),
      Callback.of(this, () => this.mc_lose?.play('fail', false)),
    );
  }

  private drawHint(index: number, row: HintRow): void {
    const hint = this.hints[index];
    row.getChild('txt_name0').text = TemplateReader.getLanguageById(HINT_NAME_TEXTS[hint.key] ?? 0);
    const bar = row.getChild('lod_0');
    bar.max = 100;
    Tween.clearAll(bar);
    Tween.to(bar, { value: hint.per }, BAR_ANIMATION_MS);
    bar.setPage('c_change', hint.per < 25 ? 0 : hint.per < 50 ? 1 : hint.per < 75 ? 2 : 3);
    const button = row.getChild('btn_0');
    button.setPage('c_color', hint.per >= 90);
    button.offClick(this, this.choose);
    button.onClick(this, this.choose, [hint.key]);
  }

  private choose(key: string): void {
    const source = ITEMS_OF_HINTS[key];
    if (source) {
      const { atk: owned, def: demandNum } = this.hints.find((hint) => hint.key === key)!;
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: source, owned, demandNum, memo: '  ' });
      return;
    }
    this.chosen = { key };
    this.closeInterface();
  }

  private openStatistics(): void {
    openPanel(
      PanelManageIdx.BATTLE_DATA_STATS,
      { data: this.battle },
      Callback.of(this, (panel: { hideHandlerId: number } | null) => {
        if (panel) panel.hideHandlerId = 0;
      }),
    );
  }

  override closeInterface(): void {
    if (this.IsCloseIn) return;
    super.closeInterface();
    let { chosen } = this;
    this.chosen = null;
    // The window with the challenge for a city office (official post in a city) is still open behind this window and
    // closes the battle itself.
    if (this.battle.type === BattleType.COMBAT_TYPE_OFFICER && !chosen) return;
    if (chosen?.key === 'lvlimit' && ManageBasis.TaskLogic.getDailyCurAvailableExp() > 0) chosen = { key: 'daily' };
    BattleViewLogic.closeBattle(this.battle, chosen);
  }
}
