import { ComFunConfig } from '../../core/ComFunConfig';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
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
import { placeNumber } from '../../ui/widgets/medals';
import { drawPlaceLook, showWinner } from '../../ui/widgets/rankingParts';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { KingMissionLogic } from '../KingMissionLogic';
import { KingMissionAsk } from '../kingMissionRules';
import { inPhase } from '../kingMissionRules';
import { PLACES_SHOWN } from '../godHeroRules';
import { drawPrizePlace, type PrizeEntry, type PrizeRow } from './prizePlace';
import { type KingMission, KingMissionPage, KingMissions } from '../KingMissions';
import { KingMissionPlan } from '../KingMissionPlan';
import { drawTask } from './kingMissionRow';

// The king gives missions to all players of the server, in plans that run one after the other. This window shows the
// current plan in three tabs: the ranking of the players, the missions that all players solve together, and the
// missions that each player solves for himself.
//
// `showPage` opens a tab. `update` draws it again whenever the server has sent new data.

const BACKGROUND_PICTURE = 'img_bg10';
const NO_VALUE = '--';
/** Tabs of the ranking, of the server's missions and of the personal missions. */
const ALL_TABS = 3;
/** Pages of `c_data`. */
enum OwnRank {
  SHOWN,
  NOT_RANKED,
}

/** Window of the king's current plan. */
export class EveKingMissionRank extends QF_Window<'AcEvent/KingdomTask1'> {
  private readonly tabs = this.view.getChild('lst_tab');
  private readonly ranking = this.view.getChild('Com_sever');

  constructor() {
    super('AcEvent/KingdomTask1');
    const { view } = this;
    view.getChild('lod_bg1').url = ResConfig.getActivityOpenBg(BACKGROUND_PICTURE);
    this.tabs.on('clickitem', this, this.showPage);
    const list = this.ranking.getChild('lst_rank');
    list.setVirtual();
    list.setRenderer(this, this.drawPlace);
    view.getChild('Com_paihang').getChild('list_task').setRenderer(this, this.drawServerTask);
    view.getChild('Com_personal').getChild('list_task').setRenderer(this, this.drawOwnTask);
    const help = view.getChild('btn_tips1');
    help.onClick(this, () => explain(KingMissionPlan.getCurPlan()?.language_btn as TextId, help));
  }

  /** Opens with the ranking. The tab of the personal missions exists only if the plan has such missions. */
  override onDisplay(): boolean {
    if (!KingMissionPlan.getCurPlan() || !KingMissionPlan.isOn()) return false;
    super.onDisplay();
    KingMissionLogic.sendGetInfo(KingMissionAsk.RANKING);
    const hasOwnMissions = KingMissions.missionsOf(KingMissionPage.OWN).length > 0;
    this.tabs.numItems = hasOwnMissions ? ALL_TABS : ALL_TABS - 1;
    this.tabs.selectedIndex = KingMissionPage.RANKING;
    this.showPage();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showTimeLeft);
    GameEventManager.on(GameEventType.KING_MISSION_UPDATE, this, this.update);
    return true;
  }

  private showPage(): void {
    this.view.setPage('c_tab', this.tabs.selectedIndex);
    this.update();
  }

  /** Shows the king's plan and the page of the selected tab. Closes the window when there is no plan any more. */
  private update(): void {
    const { view, tabs } = this;
    const plan = KingMissionPlan.getCurPlan();
    if (!plan) {
      this.closeWithPopups();
      return;
    }
    view.setPage('c_define', plan.id - 1);
    view.getChild('text_name').text = plan.name;
    view.getChild('text_add').text = TemplateReader.getTemplateById(TemplateReader.HBUFF, plan.buff)?.name ?? '';
    if (tabs.selectedIndex === KingMissionPage.RANKING) this.showRanking();
    else {
      const page = view.getChild(tabs.selectedIndex === KingMissionPage.SERVER ? 'Com_paihang' : 'Com_personal');
      page.getChild('list_task').numItems = this.missions.length;
    }
    // Red points mark the tabs in which a mission's reward can be claimed. The ranking has no such rewards.
    for (let page = 0; page < tabs.numItems; page++) {
      const hasMissions = page > KingMissionPage.RANKING;
      tabs.getChildAt(page)?.showRedPoint(hasMissions && KingMissions.isShowRedDot(page));
    }
    this.showTimeLeft();
  }

  /** Shows the player's own rank with its reward, and the list of all ranks. */
  private showRanking(): void {
    const { ownRank, ownRankVal: ownScore, aryRankData } = KingMissionLogic.inst.m_data;
    const { ranking } = this;
    const isRanked = ownRank > 0;
    const isLoading = !aryRankData.length && Requests.isOpen(Proto.API.ProtoMission_KingMissionComReq);
    const legionTag = LegionLogic.formatLegionName(LegionData.inst.legionID, LegionNameForm.ONLY_TAG);
    const reward = isRanked ? TemplateReader.getRankAward(this.rewardType, ownRank) : '';
    const isKnownToBeUnranked = !isRanked && !isLoading;
    ranking.setPage('c_data', isKnownToBeUnranked ? OwnRank.NOT_RANKED : OwnRank.SHOWN);
    ranking.getChild('text_name_legion').text = legionTag + CharData.charName;
    ranking.getChild('text_rank').text = isKnownToBeUnranked ? NO_VALUE : placeNumber(ownRank);
    ranking.getChild('text_rank_num').text = isRanked ? String(ownScore) : '';
    fillRewards(ranking.getChild('lst_rewards'), reward);
    ranking.getChild('lst_rank').numItems = isLoading ? 0 : PLACES_SHOWN;
    if (isLoading) return;
    showWinner(ranking.getChild('com_winner'), this.entries[0]);
    drawPlaceLook(ranking.getChild('com_own'), { rank: ownRank, portrait: 'own', isOwnRow: true });
  }

  /** Shows the time until the end of the plan. Closes the window at its end. */
  private showTimeLeft(): void {
    const { time } = CharData;
    if (!KingMissionPlan.isOn()) {
      this.closeWithPopups();
      return;
    }
    const left = ComFunConfig.frameTime(Math.max(0, KingMissionPlan.endTime() - time));
    this.view.getChild('text_time').text = TemplateReader.getLanguageById2(Text.PHASE_ENDS_IN, left);
  }

  protected override onNewDay(): void {
    KingMissionLogic.sendGetInfo(KingMissionAsk.RANKING);
  }

  private drawPlace(index: number, row: PrizeRow): void {
    drawPrizePlace(row, index, this.entries, TemplateReader.getRankAward(this.rewardType, index + 1));
  }

  private get entries(): PrizeEntry[] {
    const { aryRankData, ownRank } = KingMissionLogic.inst.m_data;
    return aryRankData.map(({ name, val }, i) => ({
      name,
      score: val,
      portrait: i + 1 === ownRank ? 'own' : undefined,
    }));
  }

  /** Type of the rewards (`getRankAward`) for the ranking. The king's plans are repeated in cycles with other rewards. */
  private get rewardType(): number {
    return inPhase(KingMissionPlan.getCurPlan()?.ranktype ?? 0, KingMissionPlan.getCurPhase());
  }

  /** All missions of the server have one common progress. */
  private drawServerTask(index: number, row: UiOf<'AcEvent/king_task'>): void {
    const mission = this.missions[index];
    const { serverProgress } = KingMissionLogic.inst.m_data;
    const { mparam: goal } = mission;
    drawTask(row, mission, { progress: serverProgress, goal, isReached: serverProgress >= goal }, this);
  }

  private drawOwnTask(index: number, row: UiOf<'AcEvent/king_task'>): void {
    const mission = this.missions[index];
    const { proc: progress, tar: goal, state } = KingMissions.unitOf(mission.id)!;
    drawTask(row, mission, { progress, goal, isReached: state > 0 }, this);
  }

  /** Personal missions are listed only if the server has sent their progress. */
  private get missions(): KingMission[] {
    const page = this.tabs.selectedIndex;
    return KingMissions.missionsOf(page).filter(({ id }) => page !== KingMissionPage.OWN || KingMissions.unitOf(id));
  }
}
