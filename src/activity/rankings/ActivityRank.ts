import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import { DAY } from '../../core/day';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { type ActivityRankData, onRanking } from '../ActivityRankData';
import { firstRows, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { getDataByPanelID } from '../heldActivities';
import { drawBoard, MAX_RANK } from './drawBoard';
import { opensAt, RankPhase, rankPhase, settlesAt, sortTab, spanOf } from './openRankTimes';

type Tab = TableRows['OpenRank_1'];
type TabItem = UiOf<'Rank/OpenRank.lst_tab_item'>;

const FINAL_RANK_TEXT = 108209;
const NOT_RANKED_TEXT = 108210;
const HELP_TEXT = 9900188;
const NO_TAB = 1;
const activityType = 8;
const SECONDS_ENDING_SOON = DAY;
const FIRST_REWARD_ROW = 2_000_000;
/** Column 1 of the table is the rank. The values that the server sends begin with column 2. */
const FIRST_COLUMN = 2;

const pictureOf = (name: string) => (name ? ResConfig.getActivityRankIcon(name) : '');

/**
 * Rankings during the first weeks of a server. Each ranking opens and ends at its own time, and rewards the best
 * players or legions.
 */
export class ActivityRank extends ActivityWindow<'Rank/OpenRank'> {
  private tabs: Tab[] = [];
  private readonly rankings = new Map<number, ActivityRankData>();
  private phase = RankPhase.CLOSED;

  constructor() {
    super('Rank/OpenRank', [GameEventType.ACTIVITY_RESULTINFO_UPDATE]);
    const list = this.view.getChild('lst_tab');
    list.on('clickitem', this, this.onClickTabItem);
    const help = this.view.getChild('btn_help');
    help.onClick(this, () => {
      const isCelebration = Number(this.binding.activity?.temActivityPlan.type) === activityType;
      const str = TemplateReader.getLanguageById((isCelebration && this.tab?.tips) || HELP_TEXT);
      openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { str, button: help });
    });
  }

  private onClickTabItem(): void {
    this.binding.update();
    this.view.getChild('com_board').getChild('lst_rank').scrollToView(0);
  }

  private get tab(): Tab | undefined {
    return this.tabs[Math.max(this.view.getChild('lst_tab').selectedIndex, 0)];
  }

  /** `record.panelID` can name the activity by its panel instead of its id. */
  override onDisplay(record: (ComPublicData & { panelID?: number }) | null = null): boolean {
    const named = record?.panelID ? getDataByPanelID(record.panelID) : null;
    if (record && named) record.tab = named.activityId;
    this.rankings.clear();
    this.tabs = [];
    if (!super.onDisplay(record)) return false;
    this.setMaskClick(false);
    const activity = this.binding.activity!;
    const tabs = firstRows<Tab>(activity).filter(({ num }) => num !== NO_TAB);
    this.tabs = sortTab(tabs, spanOf(activity), CharData.getCurServerTime());
    onRanking(this, (type, ranking) => {
      this.rankings.set(type, ranking);
      this.binding.update();
    });
    this.onNewDay();
    this.view.getChild('lst_tab').selectedIndex = 0;
    this.binding.update();
    return true;
  }

  protected override onNewDay(): void {
    const { activity } = this.binding;
    if (!activity) return;
    for (const { ranktype } of this.tabs)
      if (!activity.resultInfo.mapRank.has(ranktype)) ActivityLogic.sendGetRankInfo(ranktype);
    // Requests the rankings whose ranks have become final since the login.
    ActivityLogic.sendGetActivityUpdateResultInfo(activity.activityId);
  }

  refresh(activity: ActivityInfo): void {
    const { tab } = this;
    if (!tab) return;
    this.m_strTitle!.text = activity.temActivityDefine.name;
    const now = CharData.getCurServerTime();
    this.phase = rankPhase(tab, spanOf(activity), now);
    const ranking = activity.resultInfo.mapRank.get(tab.ranktype) ?? this.rankings.get(tab.ranktype);
    const ownEntry = ranking?.own ?? null;
    const textOf = (column: number, texts: readonly string[], first = FIRST_COLUMN) => texts[column - first] ?? '';
    const others = (texts: readonly string[], first = FIRST_COLUMN) =>
      texts.filter((_, i) => i + first >= FIRST_COLUMN && ![tab.itsname, tab.itspower].includes(i + first));
    /**
     * Joins the texts of an entry to a name and a value. `itsname` and `itspower` say which texts these are. All other
     * texts are added to the name or, without `itspower`, become the value.
     */
    const columns = (texts: readonly string[], first?: number): [string, string] => {
      const [name = '', ...rest] = [
        ...(tab.itsname ? [textOf(tab.itsname, texts, first)] : []),
        ...others(texts, first),
      ];
      const join = (...parts: string[]) => parts.filter(Boolean).join(' · ');
      return tab.itspower ? [join(name, ...rest), textOf(tab.itspower, texts, first)] : [name, join(...rest)];
    };
    const placed = (params: readonly string[]) => {
      const [name, value] = columns(params);
      return { name, value: tab.itspower ? ComFunConfig.frameValue2(Number(value)) : value };
    };
    const titles = tab.param.split(':');
    const showsPlayers = tab.panelid === PanelManageIdx.COMMON_PLAYER_INFORMATION;
    const board = this.view.getChild('com_board');
    this.view.getChild('lod_hero').url = pictureOf(tab.icon3);
    drawBoard(board, {
      titles: columns(titles, 1),
      places: ranking?.aryRank.map(({ aryParam, playerUID, strPlayerHead, ch, kxBlue }) => ({
        ...placed(aryParam),
        uid: showsPlayers ? playerUID : 0,
        head: strPlayerHead,
        ch,
        kxBlue,
      })),
      own: ownEntry && { ...placed(ownEntry.aryParam), rank: ownEntry.rank, head: 'own', kxBlue: ownEntry.kxBlue },
      rewardsOf: (place) => this.rewardsOf(tab, place),
    });
    board.getChild('text_mine').text = this.ownText(tab, activity, now, ownEntry?.rank ?? 0);
    this.drawTimes(activity, now);
  }

  private rewardsOf({ ranktype }: Tab, place: number): string {
    const table = tablesOf(this.binding.activity!)[1];
    const row = TemplateReader.getTemplateById(table, FIRST_REWARD_ROW + 1000 * ranktype + place);
    return row?.rewards ?? '';
  }

  private ownText(tab: Tab, activity: ActivityInfo, now: number, rank: number): string {
    if (rankPhase(tab, spanOf(activity), now) === RankPhase.SETTLED)
      return rank && rank <= MAX_RANK
        ? TemplateReader.getLanguageById2(FINAL_RANK_TEXT, rank)
        : TemplateReader.getLanguageById(NOT_RANKED_TEXT);
    const level = tab.funid ? FunctionManage.inst.getOpenLV(tab.funid) : 0;
    if (!rank && CharData.lv < level)
      return TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, level, tab.functionname);
    return TemplateReader.getLanguageById2(Text.OWN_RANK, rank || '--');
  }

  override tick(activity: ActivityInfo): void {
    const now = CharData.getCurServerTime();
    if (this.tab && rankPhase(this.tab, spanOf(activity), now) !== this.phase) {
      this.refresh(activity);
      ActivityLogic.sendGetActivityUpdateResultInfo(activity.activityId);
    } else this.drawTimes(activity, now);
  }

  /** Shows when the rankings open, and when their ranks become final. */
  private drawTimes(activity: ActivityInfo, now: number): void {
    const { tab, tabs, phase } = this;
    if (!tab) return;
    const event = spanOf(activity);
    const until = phase === RankPhase.CLOSED ? opensAt(tab, event) : settlesAt(tab, event);
    this.view.setPage('cTime', [2, 0, 1][phase]);
    const timeText = ComFunConfig.frameTime(Math.ceil(until - now));
    this.view.getChild('com_board').getChild('text_time').text = {
      [RankPhase.CLOSED]: TemplateReader.getLanguageById(Text.STARTS_IN) + timeText,
      [RankPhase.RUNS]: TemplateReader.getLanguageById2(Text.ENDS_IN, timeText),
      [RankPhase.SETTLED]: '',
    }[phase];
    const list = this.view.getChild('lst_tab');
    const { selectedIndex } = list;
    list.setRenderer(this, (index: number, item: TabItem) => this.onRenderTabItem(item, tabs[index], event));
    list.numItems = tabs.length;
    list.selectedIndex = Math.max(selectedIndex, 0);
  }

  private onRenderTabItem(item: TabItem, tab: Tab, event: ReturnType<typeof spanOf>): void {
    const now = CharData.getCurServerTime();
    const secondsLeft = settlesAt(tab, event) - now;
    item.name = `ranking_${tab.ranktype}`;
    item.getChild('text_tab').text = tab.name;
    item.getChild('lod_icon').url = pictureOf(tab.icon);
    item.getChild('log_icon2').url = pictureOf(tab.icon2);
    item.setPage('c_state', [0, secondsLeft < SECONDS_ENDING_SOON ? 2 : 1, 3][rankPhase(tab, event, now)]);
    item.getChild('text_time').text = ComFunConfig.frameTime(Math.ceil(Math.max(secondsLeft, 0)));
  }
}
