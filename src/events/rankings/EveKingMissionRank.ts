import { ComFunConfig } from '../../core/ComFunConfig';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests } from '../../core/Requests';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { LegionNameForm } from '../../legion/legionNames';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type KingMission, KingMissionAsk, KingMissionLogic, KingMissionPage } from '../KingMissionLogic';
import { inPhase } from '../kingMissionRules';
import { PLACES_SHOWN } from '../godHeroRules';
import { drawPrizePlace, type PrizeRow } from './prizePlace';

const PICTURE = 'img_bg10';
/** State of a mission in the list. The values are those of the row's UI controller `c_state`. */
enum State {
  RUNS,
  CLAIMED,
  CLAIMABLE,
}

/** Window of the king's current plan: the ranking, the missions of the whole server, and the personal missions. */
export class EveKingMissionRank extends QF_Window<'AcEvent/KingdomTask1'> {
  private readonly tabs = this.view.getChild('lst_tab');
  private readonly ranking = this.view.getChild('Com_sever');

  constructor() {
    super('AcEvent/KingdomTask1');
    const { view } = this;
    view.getChild('lod_bg1').url = ResConfig.getActivityOpenBg(PICTURE);
    this.tabs.on('clickitem', this, this.showPage);
    const list = this.ranking.getChild('lst_rank');
    list.setVirtual();
    list.setRenderer(this, this.drawPlace);
    view.getChild('Com_paihang').getChild('list_task').setRenderer(this, this.drawServerTask);
    view.getChild('Com_personal').getChild('list_task').setRenderer(this, this.drawOwnTask);
    const help = view.getChild('btn_tips1');
    help.onClick(this, () => explain(KingMissionLogic.getCurPlan()?.language_btn as TextId, help));
  }

  override onDisplay(): boolean {
    if (!KingMissionLogic.getCurPlan() || !KingMissionLogic.isOn()) return false;
    super.onDisplay();
    KingMissionLogic.sendGetInfo(KingMissionAsk.RANKING);
    this.tabs.numItems = KingMissionLogic.missionsOf(KingMissionPage.OWN).length ? 3 : 2;
    this.tabs.selectedIndex = KingMissionPage.RANKING;
    this.showPage();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    GameEventManager.on(GameEventType.KING_MISSION_UPDATE, this, this.update);
    return true;
  }

  protected override onNewDay(): void {
    KingMissionLogic.sendGetInfo(KingMissionAsk.RANKING);
  }

  private showPage(): void {
    this.view.setPage('c_tab', this.tabs.selectedIndex);
    this.update();
  }

  private get phaseAwards(): number {
    return inPhase(KingMissionLogic.getCurPlan()?.ranktype ?? 0, KingMissionLogic.getCurPhase());
  }

  private update(): void {
    const { view, tabs } = this;
    const plan = KingMissionLogic.getCurPlan();
    if (!plan) {
      this.closeWithPopups();
      return;
    }
    view.setPage('c_define', plan.id - 1);
    view.getChild('text_name').text = plan.name;
    view.getChild('text_add').text = TemplateReader.getTemplateById(TemplateReader.HBUFF, plan.buff)?.name ?? '';
    if (tabs.selectedIndex === KingMissionPage.RANKING) this.showRanking();
    else {
      const part = view.getChild(tabs.selectedIndex === KingMissionPage.SERVER ? 'Com_paihang' : 'Com_personal');
      part.getChild('list_task').numItems = this.missions.length;
    }
    for (let page = 0; page < tabs.numItems; page++)
      tabs.getChildAt(page)?.showRedPoint(page > 0 && KingMissionLogic.isShowRedDot(page));
    this.tick();
  }

  /** Personal missions are listed only if the server has sent their progress. */
  private get missions(): KingMission[] {
    const page = this.tabs.selectedIndex;
    return KingMissionLogic.missionsOf(page).filter(
      ({ id }) => page !== KingMissionPage.OWN || KingMissionLogic.unitOf(id),
    );
  }

  private tick(): void {
    const { time } = CharData;
    if (!KingMissionLogic.isOn()) {
      this.closeWithPopups();
      return;
    }
    const left = ComFunConfig.frameTime(Math.max(0, KingMissionLogic.endTime() - time));
    this.view.getChild('text_time').text = TemplateReader.getLanguageById2(Text.PHASE_ENDS_IN, left);
  }

  private showRanking(): void {
    const { ownRank, ownRankVal, aryRankData } = KingMissionLogic.inst.m_data;
    const { ranking } = this;
    const isLoading = !aryRankData.length && Requests.isOpen(Proto.API.ProtoMission_KingMissionComReq);
    ranking.setPage('c_data', ownRank > 0 || isLoading ? 0 : 1);
    ranking.getChild('text_name_legion').text =
      LegionLogic.formatLegionName(LegionData.inst.legionID, LegionNameForm.ONLY_TAG) + CharData.charName;
    ranking.getChild('text_rank').text = ownRank > 0 ? String(ownRank) : '';
    ranking.getChild('text_rank_num').text = ownRank > 0 ? String(ownRankVal) : '';
    fillRewards(
      ranking.getChild('lst_rewards'),
      ownRank > 0 ? TemplateReader.getRankAward(this.phaseAwards, ownRank) : '',
    );
    ranking.getChild('lst_rank').numItems = isLoading ? 0 : PLACES_SHOWN;
  }

  private drawPlace(index: number, row: PrizeRow): void {
    const entry = KingMissionLogic.inst.m_data.aryRankData[index];
    const prize = TemplateReader.getRankAward(this.phaseAwards, index + 1);
    drawPrizePlace(row, index, entry && { name: entry.name, score: entry.val }, prize);
  }

  private drawServerTask(index: number, item: UiOf<'AcEvent/king_task'>): void {
    const mission = this.missions[index];
    const { serverProgress } = KingMissionLogic.inst.m_data;
    this.drawTask(item, mission, serverProgress, mission.mparam, serverProgress >= mission.mparam);
  }

  private drawOwnTask(index: number, item: UiOf<'AcEvent/king_task'>): void {
    const mission = this.missions[index];
    const { proc, tar, state } = KingMissionLogic.unitOf(mission.id)!;
    this.drawTask(item, mission, proc, tar, state > 0);
  }

  private drawTask(
    item: UiOf<'AcEvent/king_task'>,
    { id, desc, Rewards, pl_id, pl_param }: KingMission,
    progress: number,
    goal: number,
    isReached: boolean,
  ): void {
    const state = KingMissionLogic.isReceived(id) ? State.CLAIMED : isReached ? State.CLAIMABLE : State.RUNS;
    item.name = `mission_${id}`;
    item.setPage('c_state', state);
    item.getChild('text_des').text = desc.replace('{s1}', String(Math.min(progress, goal)));
    const bar = item.getChild('bar_progress');
    bar.max = goal;
    bar.value = Math.min(progress, goal);
    fillRewards(item.getChild('lst_rewards'), Rewards);
    const button = item.getChild('btn_OK');
    button.text = TemplateReader.getLanguageById([Text.GO, Text.CLAIMED, Text.CLAIM][state]);
    button.enabled = state !== State.CLAIMED;
    button.showRedPoint(state === State.CLAIMABLE);
    button.offAll(this);
    button.onClick(this, () => {
      if (state === State.CLAIMABLE) KingMissionLogic.sendGetInfo(KingMissionAsk.CLAIM, id);
      else ManageBasis.PanelManage.Jump(pl_id, pl_param, this);
    });
  }
}
