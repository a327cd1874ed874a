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
import { updateLeginFlag } from '../legionNames';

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

  private get record() {
    const rank = LegionData.inst.m_pLegionMission_PrestigeRank;
    return rank && (rank.refreshTime || rank.settlementTime) ? rank : null;
  }

  private update(): void {
    const { view, record } = this;
    view.getChild('lst_rank').numItems = record?.aryItem.length ?? 0;
    view.getChild('com_personal').visible = view.getChild('text_time1').visible = !!record;
    if (!record) return;
    this.updateTime();
    const [rank = 0, prestige = 0] = splitList(record.selfData, '_').map(Number);
    const ownRow = view.getChild('com_personal');
    ownRow.getChild('text_no').text = TemplateReader.getLanguageById2(Text.OWN_RANK, rank || '--');
    ownRow.getChild('text_power').text = ComFunConfig.frameValue2(prestige);
    fillRewards(ownRow.getChild('lis_item'), rewardsOf(rank));
  }

  private updateTime(): void {
    const { settlementTime = 0, refreshTime = 0 } = this.record ?? {};
    const secondsLeft = (settlementTime || refreshTime) - CharData.time;
    if (secondsLeft >= 0)
      this.view.getChild('text_time1').text = TemplateReader.getLanguageById2(
        settlementTime ? Text.MISSIONS_END_IN : UPDATES_IN_TEXT,
        ComFunConfig.frameTime(secondsLeft),
      );
  }

  private draw(index: number, item: UiOf<'Legion/com_LegionRank.lst_rank_item'>): void {
    const { head, name, prestige, funcUid } = this.record!.aryItem[index];
    item.setPage('c_num', medalPage(index + 1));
    item.setPage('c_parity', index % 2);
    item.getChild('text_rank').text = String(index + 1);
    updateLeginFlag(item.getChild('com_flag'), head, false, funcUid);
    item.getChild('text_legion').text = name;
    item.getChild('text_prestige').text = ComFunConfig.frameValue2(prestige);
    fillRewards(item.getChild('lis_item'), rewardsOf(index + 1));
  }
}
