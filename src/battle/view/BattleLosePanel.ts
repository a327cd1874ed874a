import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SoundType } from '../../core/SoundType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { Callback } from '../../engine/Callback';
import { Skeleton } from '../../engine/Skeleton';
import { CharData } from '../../player/CharData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { BattleData } from '../sim/BattleData';
import type { BattleLosePanelData } from './BattleLosePanelData';
import { BattleViewLogic } from './BattleViewLogic';
import { loseHints, ownHeroes, ownValues, type LoseHint } from './loseHints';
import { type HintRow, drawHint } from './loseHintRow';
import { type FailEntry, isCampaignFight } from './leaveBattle';

/** Item ids by weak point. A tap on the hint for such a weak point shows where to get the item. */
const ITEMS_OF_HINTS: Record<string, number> = { heronum: 70000, armynum: 121000 };
const MAX_HINTS = 4;
const EMBLEM_SIZE = 1.35;
/**
 * Window after a defeat: the player's four weakest points, such as the level of his heroes, each with a button to
 * improve it.
 */
export class BattleLosePanel extends QF_Window<'Battle/BattleFail'> {
  private battle!: BattleData;
  private hints: LoseHint[] = [];
  private mc_lose: Skeleton | null = null;

  constructor() {
    super('Battle/BattleFail');
    const { view } = this;
    view.getChild('btn_data').onClick(this, this.openStatistics);
    view.getChild('btn_lineup').onClick(this, this.choose, ['strong']);
    view.getChild('list_faildata').itemRenderer = (index: number, row: HintRow) => this.showHint(index, row);
  }

  /** Shows what the player can improve, and plays the defeat animation. */
  override onDisplay(record: BattleLosePanelData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const battle = record.data;
    this.battle = battle;
    this.setMaskAlpha(0.6);

    // The server computes the battles for a city office (a player's official post in a city), so the client has no
    // statistics of them.
    const isForOffice = battle.type === BattleType.COMBAT_TYPE_OFFICER;
    view.setPage('c_state', isForOffice);
    view.getChild('btn_data').visible = !SysGameConfig.GUIDE_ONGOING && !isForOffice;
    // The other button leads to the activity "getting stronger", if it is running.
    const activity = ManageBasis.ActivityLogic.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_GETTINGSTRONGER);
    view.getChild('btn_lineup').visible =
      !!activity &&
      battle.type !== BattleType.COMBAT_TYPE_LINEUP &&
      ManageBasis.ActivityLogic.isStart(activity.activityId);
    // The hints for the player's missions do not lead him to the campaign again until he has more power than now.
    if (isCampaignFight(battle)) CharData.m_nZXBattleLosePower = CharData.getTotalPower();

    this.showHints();
    // The bars of the hints rise from 0.
    const rows = view.getChild('list_faildata').children as HintRow[];
    for (const row of rows) row.getChild('lod_0').value = 0;
    QF_SoundManager.playSound(SoundType.OTHER, 'lose');
    this.playDefeat();
    return true;
  }

  /** The player may have got a new hero through one of the hints. */
  protected override belongingsChanged(): void {
    this.showHints();
  }

  private showHints(): void {
    const { battle } = this;
    this.hints = loseHints(ownValues(battle), ownHeroes(battle), CharData.lv).slice(0, MAX_HINTS);
    this.view.getChild('list_faildata').numItems = this.hints.length;
  }

  /** Plays the defeat animation. Its file is loaded the first time that the window opens. */
  private playDefeat(): void {
    const place = this.view.getChild('lod_ani_left');
    if (this.mc_lose?.ready) {
      if (this.parent) this.mc_lose.play('fail', false);
      return;
    }
    const isLoading = !!this.mc_lose;
    if (isLoading) return;
    this.mc_lose = new Skeleton();
    this.mc_lose.position.set(place.x, place.y);
    this.mc_lose.scale.set(EMBLEM_SIZE);
    this.view.node.addChild(this.mc_lose);
    this.mc_lose.load(
      ResConfig.getSpineAni('lose'),
      Callback.of(this, () => this.mc_lose?.play('fail', false)),
    );
  }

  private showHint(index: number, row: HintRow): void {
    const hint = this.hints[index];
    const isWeakest = index === 0;
    drawHint(row, hint, isWeakest);
    const button = row.getChild('btn_0');
    button.offClick(this, this.choose);
    button.onClick(this, this.choose, [hint.key]);
  }

  /**
   * The player wants to improve a weak point (`key`). For some, a window over this one shows where to get more. For the
   * others, he leaves the battle, and the window in which he can improve them opens.
   */
  private choose(key: string): void {
    const neededItem = ITEMS_OF_HINTS[key];
    if (neededItem) {
      this.showWhereToGet(neededItem, key);
      return;
    }
    this.leave({ key });
  }

  private showWhereToGet(itemID: number, key: string): void {
    // In a hint, `atk` is the player's value and `def` the recommended one.
    const { atk: owned, def: demandNum } = this.hints.find((hint) => hint.key === key)!;
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID, owned, demandNum });
  }

  private openStatistics(): void {
    openPanel(
      PanelManageIdx.BATTLE_DATA_STATS,
      { data: this.battle },
      Callback.of(this, (panel: { hideHandlerId: number } | null) => {
        // This window stays open behind the statistics: when they close, it must not be opened again.
        if (panel) panel.hideHandlerId = 0;
      }),
    );
  }

  override closeInterface(): void {
    this.leave();
  }

  /**
   * Closes the window and leaves the battle: for the window in which the player can improve a weak point, if he chose
   * one.
   */
  private leave(chosenWeakPoint?: FailEntry): void {
    if (this.IsCloseIn) return;
    super.closeInterface();
    const { battle } = this;
    if (chosenWeakPoint) {
      BattleViewLogic.closeBattle(battle, placeToImprove(chosenWeakPoint));
      return;
    }
    // The window with the challenge for a city office (official post in a city) is still open behind this window and
    // closes the battle itself.
    const isClosedByOtherWindow = battle.type === BattleType.COMBAT_TYPE_OFFICER;
    if (!isClosedByOtherWindow) BattleViewLogic.closeBattle(battle);
  }
}

/** A player who needs a higher level gets to today's tasks first, if they still give experience. */
function placeToImprove(weakPoint: FailEntry): FailEntry {
  const needsLevel = weakPoint.key === 'lvlimit';
  return needsLevel && ManageBasis.TaskLogic.getDailyCurAvailableExp() > 0 ? { key: 'daily' } : weakPoint;
}
