import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PantheonData } from '../../pvp/pantheon/PantheonData';
import { TEMPLES } from '../../pvp/pantheon/pantheonRules';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CHALLENGE_CHANGES } from './challengeButton';
import { challengeProgress } from './challengeProgress';
import { drawChallenge } from './challengeRow';
import { Period, periodEnd } from './challengeRules';
import { type ChallengeTask, ChallengeTaskData, TaskState } from './ChallengeTaskData';
import type { CommonChallengeTaskData } from './CommonChallengeTaskData';

const ENDS_IN_TEXT = 601589;
const TABS = ['btn_tab1', 'btn_tab2', 'btn_tab3'] as const;
/** Which tabs the window has: only a mode with tasks for several periods has some. */
enum TabsState {
  ONE_PERIOD,
  SEVERAL_PERIODS,
  SEASON_ONLY,
}

const STATE_ORDER = [TaskState.REACHED, TaskState.OPEN, TaskState.CLAIMED];

/** Window with the challenge tasks of one mode. */
export class CommonChallengeTask extends QF_Window<'Common/Win_challenge'> {
  private funid: FunctionManageIdx | 0 = 0;
  private period = Period.DAY;
  private tasks: ChallengeTask[] = [];

  constructor() {
    super('Common/Win_challenge');
    const { view } = this;
    TABS.forEach((name, period) => view.getChild(name).onClick(this, this.selectPeriod, [period]));
    view
      .getChild('lis_item')
      .setRenderer(this, (index: number, item: UiOf<'Common/Win_challenge.lis_item_item'>) =>
        drawChallenge(item, this.tasks[index]),
      );
  }

  /** Shows the tasks of a mode. If the mode has tasks for the day, the week or the season, each period has its tab. */
  override onDisplay(record: CommonChallengeTaskData): boolean {
    const hasReceivedTasks = ChallengeTaskData.inst.hasData(record.funid);
    if (!hasReceivedTasks) return false;
    super.onDisplay(record);
    this.funid = record.funid;
    const periods = new Set(
      TemplateReader.getTemplateArray(TemplateReader.MISSION_CHALLENGE)
        .filter(({ funid }) => funid === this.funid)
        .map(({ type }) => type as Period),
    );
    this.showTabs(periods);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showTime);
    for (const code of CHALLENGE_CHANGES) GameEventManager.onMsg(code, this, this.refreshOrClose);
    this.selectPeriod(periods.has(Period.DAY) ? Period.DAY : ([...periods][0] ?? Period.DAY));
    return true;
  }

  private showTabs(periods: ReadonlySet<Period>): void {
    const tabsState = periods.size > 1 ? TabsState.SEVERAL_PERIODS : TabsState.ONE_PERIOD;
    this.view.setPage('c_tab', this.lastsSeason ? TabsState.SEASON_ONLY : tabsState);
    TABS.forEach((name, period) => (this.view.getChild(name).visible = periods.has(period)));
  }

  /** The tasks of the pantheon end with the contest season, whatever their period. */
  private get lastsSeason(): boolean {
    return this.funid === FunctionManageIdx.HOME_PANTHEON;
  }

  private selectPeriod(period: Period): void {
    this.period = period;
    TABS.forEach((name, i) => (this.view.getChild(name).selected = i === period));
    this.refresh();
    this.showTime();
    if (this.tasks.length) this.view.getChild('lis_item').scrollToView(0);
  }

  /** Called after each change of the tasks. A logout deletes them: then the window closes. */
  private refreshOrClose(): void {
    if (ChallengeTaskData.inst.hasData(this.funid)) this.refresh();
    else this.closeInterface();
  }

  /** Shows the tasks of the selected period: first those with a reward to claim, last the claimed ones. */
  private refresh(): void {
    const { view, period, funid } = this;
    if (!funid) return;
    const { inst } = ChallengeTaskData;
    const tasks = inst.getMapInfo(funid, period);
    this.tasks = STATE_ORDER.flatMap((state) => tasks.filter((task) => task.state === state));
    TABS.forEach((name, tabPeriod) => view.getChild(name).showRedPoint(inst.isShowRedP(funid, tabPeriod)));
    view.getChild('lis_item').numItems = this.tasks.length;
    view.getChild('text_num').text = challengeProgress(funid, period);
  }

  /** Says when the selected period ends and the progress of its tasks starts again. */
  private showTime(): void {
    const endsWithSeason = this.period === Period.SEASON || this.lastsSeason;
    // The season is that of the contests in the pantheon.
    const secondsLeft = endsWithSeason
      ? PantheonData.inst.getPantheonEndTime(TEMPLES)
      : periodEnd(this.period, CharData.time) - CharData.time;
    this.view.getChild('text_time').text = TemplateReader.getLanguageById2(
      ENDS_IN_TEXT,
      ComFunConfig.frameTime(secondsLeft),
    );
  }
}
