/*
 * Shows the contest's missions and season prizes in three tabs, all drawn from the shared
 * `GodOfWarData.inst`. The tab index ties everything together: it picks the title, tip and list of
 * a tab, and `aryRedRewards` holds the indexes of tabs that need a red dot. Opening the window
 * selects a tab and draws it; later replies with base info or rewards run `update`, which sets the
 * list sizes again so that the renderers read the new state. A tap on a mission's button only
 * sends a request, and the row changes when a reply arrives.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { medalPage } from '../ui/widgets/medals';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { type ContestMission, GodOfWarData, MissionState } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';
import { FIRST_SCORE, MissionType } from './godOfWarRules';
import { showGrade } from './gradePictures';

const { API } = Proto;
/**
 * This array, the tips and the list names share one order, so an entry added to one needs its
 * partner at the same index in the others.
 */
const TAB_TITLE_TEXTS = [912074, 912075, 912076] as const;
const TAB_TIP_TEXTS = [912089, 912090, 912091] as const;
const TAB_LISTS = ['lst_day', 'lst_rank', 'lst_season'] as const;
const REACH_TEXT = 912097;
const PLACE_TEXT = 912098;
const DONE_TEXT = 108231;

/**
 * Rewards of the God of War contest: for daily missions, for reaching a grade, and for the place at the end of the
 * contest's season.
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
      .setRenderer(this, (index: number, item: UiOf<'Arena/god_mission'>) =>
        this.drawMission(GodOfWarData.inst.aryMission_Day[index], item),
      );
    view
      .getChild('lst_rank')
      .setRenderer(this, (index: number, item: UiOf<'Arena/god_mission'>) =>
        this.drawMission(GodOfWarData.inst.aryMission_Grades[index], item),
      );
    view.getChild('lst_season').setRenderer(this, this.drawSeason);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { inst } = GodOfWarData;
    // `GodofWar.showHints` reads this flag for its red dot. It is cleared before the rewards
    // message is raised below, so that the main window, which listens for that message, no longer
    // counts unseen missions.
    inst.loginRedP = false;
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = TAB_TITLE_TEXTS.length;
    // The first tab with a red dot wins; otherwise the last selection stays. With `aryRedRewards`
    // [2] the third tab opens; with an empty array and no selection (-1), `Math.max` gives 0.
    tabs.selectedIndex = inst.aryRedRewards[0] ?? Math.max(0, tabs.selectedIndex);
    this.update();
    // `showTips` is bound to taps on a tab, so a tab selected by code needs this call to bring up
    // its page and tip.
    this.showTips();
    GameEventManager.eventMsg(API.ProtoClash_ClashGetRewardReq);
    for (const code of [API.ProtoClash_ClashGetBaseInfoReq, API.ProtoClash_ClashGetRewardReq])
      GameEventManager.onMsg(code, this, this.update, []);
    return true;
  }

  private update(): void {
    const { view } = this;
    const { aryMission_Day, aryMission_Grades, aryMission_Season, selfRank, selfScore } = GodOfWarData.inst;
    view.getChild('lst_tab').numItems = TAB_TITLE_TEXTS.length;
    view.getChild('lst_day').numItems = aryMission_Day.length;
    view.getChild('lst_rank').numItems = aryMission_Grades.length;
    view.getChild('lst_season').numItems = aryMission_Season.length;
    const own = view.getChild('com_season');
    // A `selfRank` of 0 means that the player has no place, and selects page 1.
    own.setPage('c_data', selfRank ? 0 : 1);
    own.getChild('text_rank').text = TemplateReader.getLanguageById2(PLACE_TEXT, selfRank);
    own.getChild('text_integral').text = TemplateReader.getLanguageById2(Text.GRADE_POINTS, selfScore);
    // Both ends of a range count, so place 4 matches a row of 4 to 10. If several rows match, the
    // last one is used; if none does, `award` is undefined.
    const award = aryMission_Season.findLast(({ rankMin, rankMax }) => rankMin <= selfRank && selfRank <= rankMax);
    fillRewards(own.getChild('lst_rewards'), award?.reward);
  }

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

  private drawMission({ row, state }: ContestMission, item: UiOf<'Arena/god_mission'>): void {
    const { challengeTimes, winTimes } = GodOfWarData.inst;
    item.name = `mission_${row.id}`;
    item.setPage('c_style', row.type === MissionType.GRADE);
    item.setPage('c_state', state);
    if (row.type === MissionType.GRADE) {
      const grade = TemplateReader.getTemplateById(TemplateReader.GOD_RANK, row.target);
      if (grade) showGrade(item, grade);
      // A missing grade gives 0, and any minimum of 1 or less is replaced by `FIRST_SCORE` in the
      // text.
      const minScore = grade?.rankmin ?? 0;
      item.getChild('text_integral').text = TemplateReader.getLanguageById2(
        REACH_TEXT,
        minScore > 1 ? minScore : FIRST_SCORE,
      );
    } else {
      // Every mission that is neither for a grade nor `FOUGHT` counts victories.
      const done = row.type === MissionType.FOUGHT ? challengeTimes : winTimes;
      item.getChild('text_name').text = row.text;
      item.getChild('text_process').text =
        TemplateReader.getLanguageById(DONE_TEXT) + ComFunConfig.frameColorCurrAndNeed2(done, row.target);
    }
    fillRewards(item.getChild('lst_rewards'), row.rewards);
    const button = item.getChild('btn_buy');
    button.enabled = state === MissionState.READY;
    // Rows are drawn again on each update. Without this, old handlers would pile up and one tap
    // could send several requests, even for another mission.
    button.offAll(this);
    button.onClick(this, () => GodOfWarLogic.sendGetRewards(row.id));
  }

  private drawSeason(index: number, item: UiOf<'Arena/god_season'>): void {
    const { rankMin, rankMax, reward } = GodOfWarData.inst.aryMission_Season[index];
    item.setPage('c_style', (index + 1) % 2);
    // Only a row for a single place passes its number on: 1 to 1 gives 1 and the text "1", while 4
    // to 10 gives 0 and the text "4-10".
    item.setPage('c_rank', medalPage(rankMin === rankMax ? rankMin : 0));
    item.getChild('text_num').text = rankMin === rankMax ? String(rankMin) : `${rankMin}-${rankMax}`;
    fillRewards(item.getChild('lst_rewards'), reward);
  }
}
