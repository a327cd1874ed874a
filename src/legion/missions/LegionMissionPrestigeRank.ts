/*
 * Shows a ranking of legions with the rewards for each rank, the player's own legion in a separate
 * row, and a countdown. The data stays in `LegionData` and is read through the `ranking` getter,
 * which hides it until it has arrived. `update` redraws everything when the page opens and when
 * the ranking message comes in, while the timer event only renews the countdown. The page sends no
 * request itself; `LegionMission` does that when the tab opens.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { medalPage } from '../../ui/widgets/medals';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { LegionData } from '../LegionData';
import { IN_WINDOW, updateLeginFlag } from '../legionNames';

const UPDATES_IN_TEXT = 601646;

const rewardsOf = (rank: number) => TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_31, rank);

/** Ranking of the legions by the prestige of this week. */
export class LegionMissionPrestigeRank extends Page<'Legion/com_LegionRank'> {
  constructor() {
    super('Legion/com_LegionRank');
    const list = this.view.getChild('lst_rank');
    list.setVirtual();
    list.setRenderer(this, this.draw);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.update();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.onMsg(Proto.API.ProtoFaction_FactionGetPerstigeRankReq, this, this.update);
    return true;
  }

  /** The received ranking; null until it has arrived. */
  private get ranking() {
    const ranking = LegionData.inst.m_pLegionMission_PrestigeRank;
    // An object alone does not count as received: one of the two times must be set. With both at 0
    // the page stays empty.
    const hasArrived = !!ranking && !!(ranking.refreshTime || ranking.settlementTime);
    return hasArrived ? ranking : null;
  }

  /** Lists the legions, and shows the rank and the prestige of the player's own legion below. */
  private update(): void {
    const { view, ranking } = this;
    view.getChild('lst_rank').numItems = ranking?.aryItem.length ?? 0;
    // Without a ranking the own row and the countdown are hidden, and the list above has been set
    // to 0 rows.
    view.getChild('com_personal').visible = view.getChild('text_time1').visible = !!ranking;
    if (!ranking) return;
    this.updateTime();
    // "rank_prestige"; rank 0 stands for none.
    const [rank = 0, prestige = 0] = splitList(ranking.selfData, '_').map(Number);
    const ownRow = view.getChild('com_personal');
    // Rank 0 is shown as "--". Data of "12_3400" gives rank 12 and prestige 3400, and a missing
    // part falls back to 0.
    ownRow.getChild('text_no').text = TemplateReader.getLanguageById2(Text.OWN_RANK, rank || '--');
    ownRow.getChild('text_power').text = ComFunConfig.frameValue2(prestige);
    fillRewards(ownRow.getChild('lis_item'), rewardsOf(rank));
  }

  /** Shows when the week's missions are settled, or when the ranking is updated after that. */
  private updateTime(): void {
    const { settlementTime = 0, refreshTime = 0 } = this.ranking ?? {};
    // The settlement time wins if it is set. With `settlementTime` 0, `refreshTime` 5000 and a
    // current time of 4400, the text is `UPDATES_IN_TEXT` with 600 seconds.
    const secondsLeft = (settlementTime || refreshTime) - CharData.time;
    // Once the time has passed, the last text stays until new data arrives, so no negative time is
    // shown.
    if (secondsLeft >= 0)
      this.view.getChild('text_time1').text = TemplateReader.getLanguageById2(
        settlementTime ? Text.MISSIONS_END_IN : UPDATES_IN_TEXT,
        ComFunConfig.frameTime(secondsLeft),
      );
  }

  /** Shows a legion with its prestige and the rewards for its rank. */
  private draw(index: number, item: UiOf<'Legion/com_LegionRank.lst_rank_item'>): void {
    // The `!` relies on `update`, which gives the list rows only while `ranking` is not null.
    const { head: flag, name, prestige, funcUid: legionUid } = this.ranking!.aryItem[index];
    const rank = index + 1;
    item.setPage('c_num', medalPage(rank));
    item.setPage('c_parity', index % 2);
    item.getChild('text_rank').text = String(rank);
    updateLeginFlag(item.getChild('com_flag'), flag, IN_WINDOW, legionUid);
    item.getChild('text_legion').text = name;
    item.getChild('text_prestige').text = ComFunConfig.frameValue2(prestige);
    fillRewards(item.getChild('lis_item'), rewardsOf(rank));
  }
}
