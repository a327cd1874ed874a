import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { text } from '../../core/languageText';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitPlaces } from '../../core/splitList';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CommonRanking } from '../../ui/widgets/CommonRanking';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { raceRanking } from './raceRanking';
import { Goal, raceGoals, type RaceGoal } from './raceRules';

const NEXT_RACE_TEXT = 601282;
const STAGE_TEXT = 601284;
const LEFT_IN_RACE_TEXT = 105210;
const UNTIL_NEXT_TEXT = 601286;
const BUTTON_TEXTS: Record<Goal, TextId> = {
  [Goal.CLAIMABLE]: 105189,
  [Goal.CLAIMED]: 105190,
  [Goal.NEXT_RACE]: 105211,
  [Goal.NOT_REACHED]: 105037,
};
const CURRENT_TAB = 0;
const NEXT_TAB = 1;

type RaceRow = TableRows['FACTION_RACE'];

/**
 * The race between all legions: members bring their legion points, for example by ending missions. Each number of
 * points is a goal with a reward for the members. One tab shows the goals of the current race, the other one the next
 * race. A button opens the ranking of the best players (`raceRanking`).
 */
export class LegionTaskRace extends QF_Dialog<'Legion/LegionTaskRace'> {
  private goals: RaceGoal[] = [];
  /** Whether the tab for the next race is selected. */
  private isNext = false;

  constructor() {
    super('Legion/LegionTaskRace');
    const { view } = this;
    const tabs = view.getChild('lst_fun');
    tabs.setRenderer(this, (index: number, item: UiOf<'Legion/mission_tab'>) => {
      item.name = `race_${index}`;
      item.getChild('title').text = index === NEXT_TAB ? text(NEXT_RACE_TEXT) : (this.currentRow?.name ?? '');
    });
    tabs.on('clickitem', this, () => {
      const wasNext = this.isNext;
      this.isNext = tabs.selectedIndex === NEXT_TAB;
      this.update();
      if (this.isNext !== wasNext) goals.scrollToView(0);
    });

    const goals = view.getChild('lst_content');
    goals.setVirtual();
    goals.setRenderer(this, this.draw);
    view.getChild('btn_see').onClick(this, () => openPanel(P.COMMON_RANKING, raceRanking(this.panelID)));
  }

  /** Opens the current race, which the player has seen now, so that its red dot disappears. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { inst } = LegionData;
    if (inst.m_isTaskRaceShowRedDot) {
      inst.m_isTaskRaceShowRedDot = false;
      GameEventManager.event(E.LEGION_TASK_UPDATE);
    }

    LegionLogic.sendTaskGetRaceRank();
    this.isNext = false;
    this.update();
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.on(E.LEGION_TASK_UPDATE, this, this.update);
    return true;
  }

  protected override onNewDay(): void {
    LegionLogic.sendTaskGetRaceRank();
  }

  /** Shows the selected race with its goals, and the player's rank. */
  private update(): void {
    const { view, isNext, race, shownRow: row } = this;
    const tabs = view.getChild('lst_fun');
    tabs.numItems = 2;
    tabs.selectedIndex = isNext ? NEXT_TAB : CURRENT_TAB;

    this.goals = row ? raceGoals(TemplateReader.getFactionRaceReward(row.id), isNext ? null : race) : [];
    view.setPage('c_tab', isNext);
    view.getChild('lod_img').url = row ? ResConfig.getLegionTaskItemRaceBg(row.pic) : '';
    const ownRank = LegionData.inst.m_nLegionTaskRaceOwnRanking;
    view.getChild('text_own_rank').text = text(Text.OWN_RANK, ownRank || '--');
    view.getChild('text_name').text = row?.name ?? '';
    view.getChild('lst_content').numItems = this.goals.length;
    this.updateTime();

    // The race's ranking may be open in a window of its own.
    CommonRanking.updateOpenRanking(raceRanking(this.panelID));
  }

  private get race() {
    return LegionData.inst.getLegionTaskRace();
  }

  private get currentRow(): RaceRow | undefined {
    return TemplateReader.getTemplateById(TemplateReader.FACTION_RACE, this.race?.m_nRaceID ?? 0);
  }

  /** Table row of the race in the selected tab. */
  private get shownRow(): RaceRow | undefined {
    if (!this.isNext) return this.currentRow;
    return TemplateReader.getTemplateById(TemplateReader.FACTION_RACE, this.race?.m_nNoticetRaceID ?? 0);
  }

  /** Shows the time left in the current race. The next one begins when it ends. */
  private updateTime(): void {
    const secondsLeft = Math.max(0, (this.race?.m_nEndTime ?? 0) - CharData.time);
    this.view.getChild('text_tip').text =
      `${ComFunConfig.frameTime(secondsLeft)}\n${text(this.isNext ? UNTIL_NEXT_TEXT : LEFT_IN_RACE_TEXT)}`;
  }

  /** Shows a goal of the race with its reward, and a button that claims the reward or leads to what brings points. */
  private draw(index: number, item: UiOf<'Legion/LegionTaskRace.lst_content_item'>): void {
    const goal = this.goals[index];
    const { state, row } = goal;
    const ownScore = this.isNext ? 0 : (this.race?.m_nScore ?? 0);
    item.name = `goal_${row.step}`;
    item.setPage('status', state);
    item.getChild('text_stage').text = text(STAGE_TEXT, row.step);
    item.getChild('text_desc').text =
      `${this.shownRow?.desc} (${ComFunConfig.frameColorCurrAndNeed(ownScore, row.score)})`;
    fillRewards(item.getChild('list_rewards'), row.reward);

    const button = item.getChild('btn_getrewards');
    button.title = text(BUTTON_TEXTS[state]);
    button.enabled = state === Goal.CLAIMABLE || state === Goal.NOT_REACHED;
    button.showRedPoint(state === Goal.CLAIMABLE);
    button.offAll(this);
    button.onClick(this, this.pressGoal, [goal]);
  }

  /** Claims the reward of a goal. If the goal is not reached, opens what brings points for the race. */
  private pressGoal({ state, place }: RaceGoal): void {
    // The server counts the goals from 1.
    if (state === Goal.CLAIMABLE) LegionLogic.sendTaskReceiveRaceReward(place + 1);
    const { currentRow: row } = this;
    if (state === Goal.NOT_REACHED && row) ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param, this);
  }

  override onClickHelp(): void {
    const { shownRow: row } = this;
    if (row)
      openPanel(P.COMMON_DESCRIPTIONWINDOW, {
        str: text(row.memo as TextId, ...splitPlaces(row.scoreData)),
        button: this.m_btnHelp,
      });
  }
}
