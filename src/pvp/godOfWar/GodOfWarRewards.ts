import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { medalPage } from '../../ui/widgets/medals';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { GodOfWarData } from './GodOfWarData';
import { type ContestMission, MissionState } from './godOfWarMissions';
import { GodOfWarLogic } from './GodOfWarLogic';
import { FIRST_SCORE, MissionType } from './godOfWarRules';
import { showGrade } from './gradePictures';

const { API } = Proto;
const TAB_TITLE_TEXTS = [912074, 912075, 912076] as const;
const TAB_TIP_TEXTS = [912089, 912090, 912091] as const;
const TAB_LISTS = ['lst_day', 'lst_rank', 'lst_season'] as const;
const REACH_TEXT = 912097;
const PLACE_TEXT = 912098;
const DONE_TEXT = 108231;

/** Pages of the controller `c_data`. */
enum OwnPlace {
  RANKED,
  UNRANKED,
}

type MissionItem = UiOf<'Arena/god_mission'>;

/**
 * Rewards of the God of War contest on three tabs: for daily missions, for reaching a grade, and for the place at the
 * end of the contest's season. Those of the first two are claimed here; the reply to a claim calls `update`. The server
 * sends those of the season by mail.
 */
export class GodOfWarRewards extends QF_Window<'Arena/GodRewards'> {
  constructor() {
    super('Arena/GodRewards');
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, this.drawTab);
    tabs.on('clickitem', this, this.showTips);
    view
      .getChild('lst_day')
      .setRenderer(this, (index: number, item: MissionItem) =>
        this.drawMission(GodOfWarData.inst.aryMission_Day[index], item),
      );
    view
      .getChild('lst_rank')
      .setRenderer(this, (index: number, item: MissionItem) =>
        this.drawMission(GodOfWarData.inst.aryMission_Grades[index], item),
      );
    view.getChild('lst_season').setRenderer(this, this.drawSeason);
  }

  /** Opens the first tab on which the player can claim a reward, otherwise the tab that he saw last. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { inst } = GodOfWarData;
    // From now on, open missions cause no red dot until the next login.
    inst.loginRedP = false;
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = TAB_TITLE_TEXTS.length;
    const [firstTabWithReward] = inst.aryRedRewards;
    tabs.selectedIndex = firstTabWithReward ?? Math.max(0, tabs.selectedIndex);
    this.update();
    this.showTips();
    // The main window updates the red dot of its button, because the player has now seen the missions.
    GameEventManager.eventMsg(API.ProtoClash_ClashGetRewardReq);
    for (const code of [API.ProtoClash_ClashGetBaseInfoReq, API.ProtoClash_ClashGetRewardReq])
      GameEventManager.onMsg(code, this, this.update, []);
    return true;
  }

  /** Redraws the daily missions, those for grades, and the rewards for places at the end of the season. */
  private update(): void {
    const { view } = this;
    const { aryMission_Day, aryMission_Grades, aryMission_Season, selfRank, selfScore } = GodOfWarData.inst;
    view.getChild('lst_tab').numItems = TAB_TITLE_TEXTS.length;
    view.getChild('lst_day').numItems = aryMission_Day.length;
    view.getChild('lst_rank').numItems = aryMission_Grades.length;
    view.getChild('lst_season').numItems = aryMission_Season.length;

    // What the player would get if the season ended now.
    const ownPlace = view.getChild('com_season');
    ownPlace.setPage('c_data', selfRank ? OwnPlace.RANKED : OwnPlace.UNRANKED);
    ownPlace.getChild('text_rank').text = TemplateReader.getLanguageById2(PLACE_TEXT, selfRank);
    ownPlace.getChild('text_integral').text = TemplateReader.getLanguageById2(Text.GRADE_POINTS, selfScore);
    const ownAward = aryMission_Season.findLast(({ rankMin, rankMax }) => rankMin <= selfRank && selfRank <= rankMax);
    fillRewards(ownPlace.getChild('lst_rewards'), ownAward?.reward);
  }

  /** Explains the rewards of the selected tab, and scrolls its list to the top. */
  private showTips(): void {
    const tab = this.view.getChild('lst_tab').selectedIndex;
    this.view.setPage('c_tab', tab);
    this.view.getChild('text_tips').text = TemplateReader.getLanguageById(TAB_TIP_TEXTS[tab]);
    this.view.getChild(TAB_LISTS[tab]).scrollToView(0);
  }

  private drawTab(index: number, tab: UiOf<'Arena/GodRewards.lst_tab_item'> & { title: string }): void {
    tab.title = TemplateReader.getLanguageById(TAB_TITLE_TEXTS[index]);
    tab.setPage('c_reddot', GodOfWarData.inst.aryRedRewards.includes(index));
  }

  /** Draws a mission with its reward and the button that claims it. */
  private drawMission({ row: mission, state }: ContestMission, item: MissionItem): void {
    const isGradeMission = mission.type === MissionType.GRADE;
    item.name = `mission_${mission.id}`;
    item.setPage('c_style', isGradeMission);
    item.setPage('c_state', state);
    if (isGradeMission) showGradeToReach(item, mission.target);
    else showMatchCount(item, mission);
    fillRewards(item.getChild('lst_rewards'), mission.rewards);
    const claimButton = item.getChild('btn_buy');
    claimButton.enabled = state === MissionState.READY;
    claimButton.offAll(this);
    claimButton.onClick(this, () => GodOfWarLogic.sendGetRewards(mission.id));
  }

  /** Draws the reward for a place at the end of the season, or for a range of places such as "4-10". */
  private drawSeason(index: number, item: UiOf<'Arena/god_season'>): void {
    const { rankMin, rankMax, reward } = GodOfWarData.inst.aryMission_Season[index];
    const isSinglePlace = rankMin === rankMax;
    const hasDarkBackground = index % 2 === 0;
    item.setPage('c_style', hasDarkBackground);
    item.setPage('c_rank', medalPage(isSinglePlace ? rankMin : 0));
    item.getChild('text_num').text = isSinglePlace ? String(rankMin) : `${rankMin}-${rankMax}`;
    fillRewards(item.getChild('lst_rewards'), reward);
  }
}

/** Shows the grade that a mission asks for, and its lowest score. */
function showGradeToReach(item: MissionItem, gradeId: number): void {
  const grade = TemplateReader.getTemplateById(TemplateReader.GOD_RANK, gradeId);
  if (grade) showGrade(item, grade);
  const lowestScore = grade?.rankmin ?? 0;
  // Every player has the first grade from the start: shows the score with which he begins.
  const neededScore = lowestScore > 1 ? lowestScore : FIRST_SCORE;
  item.getChild('text_integral').text = TemplateReader.getLanguageById2(REACH_TEXT, neededScore);
}

/** Shows how many matches the player has fought or won today, and how many the mission asks for. */
function showMatchCount(item: MissionItem, { type, text, target }: ContestMission['row']): void {
  const { challengeTimes: fought, winTimes: won } = GodOfWarData.inst;
  const count = type === MissionType.FOUGHT ? fought : won;
  item.getChild('text_name').text = text;
  item.getChild('text_process').text =
    TemplateReader.getLanguageById(DONE_TEXT) + ComFunConfig.frameColorCurrAndNeed2(count, target);
}
