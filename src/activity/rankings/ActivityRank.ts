import { sendGetActivityUpdateResultInfo } from '../runningActivities';
import { sendGetRankInfo } from './rankingRequests';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { type ActivityRankData, onRanking } from '../ActivityRankData';
import { firstRows, tablesOf } from '../activityRows';
import { type ActivityRankItem, RANKS_LEGION } from '../ActivityRankItem';
import { ActivityWindow } from '../ActivityWindow';
import { getDataByPanelID } from '../heldActivities';
import { drawBoard, drawWinner, MAX_RANK } from './drawBoard';
import { entryOf, type RankingTab as Tab, titlesOf } from './entryTexts';
import { opensAt, RankPhase, rankPhase, settlesAt, sortTab, spanOf } from './openRankTimes';
import { onRenderTabItem, pictureOf, type TabItem } from './rankTab';

const FINAL_RANK_TEXT = 108209;
const NOT_RANKED_TEXT = 108210;
const HELP_TEXT = 9900188;
/** Value of the column `num` for rankings that are not shown. */
const HIDDEN = 1;
/** Column `type` of the plan of a celebration. This variant of the activity has a help text for each ranking. */
const activityType = 8;
/** The rewards for a rank are in the row `FIRST_REWARD_ROW` + 1000 × ranking + rank. */
const FIRST_REWARD_ROW = 2_000_000;
const ROWS_PER_RANKING = 1000;

/** Value of `head` with which the board shows the player's own portrait. */
const OWN_HEAD = 'own';

/** Pages of the window's controller `cTime`. */
const TIME_PAGES: Record<RankPhase, number> = { [RankPhase.RUNS]: 0, [RankPhase.SETTLED]: 1, [RankPhase.CLOSED]: 2 };

/**
 * Rankings during the first weeks of a server, such as the highest level (number 102). Each ranking has a tab, opens
 * and ends at its own time, and rewards the best players or legions.
 *
 * When the window opens, it requests all rankings. `refresh` draws the selected one: when the player selects a tab, and
 * whenever a ranking arrives. In between, only the times are redrawn every second.
 */
export class ActivityRank extends ActivityWindow<'Rank/OpenRank'> {
  private tabs: Tab[] = [];
  /** Current rankings by number. The final ranking of one that has ended is in the activity itself. */
  private readonly rankings = new Map<number, ActivityRankData>();
  /** Phase in which the selected ranking was drawn: closed, running or settled. */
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

  /**
   * Opens the first tab and requests the rankings. `record.panelID` can name the activity by its panel instead of its
   * id.
   */
  override onDisplay(record: (ComPublicData & { panelID?: number }) | null = null): boolean {
    const activityOfPanel = record?.panelID ? getDataByPanelID(record.panelID) : null;
    // `super.onDisplay` reads the activity id from `tab`.
    if (record && activityOfPanel) record.tab = activityOfPanel.activityId;
    this.rankings.clear();
    this.tabs = [];
    if (!super.onDisplay(record)) return false;
    // A tap beside the window must not close it.
    this.setMaskClick(false);

    this.tabs = sortedTabs(this.binding.activity!);
    onRanking(this, (type, ranking) => {
      this.rankings.set(type, ranking);
      this.binding.refreshView();
    });
    this.requestRankings();
    this.view.getChild('lst_tab').selectedIndex = 0;
    // Calls `refresh`, now that the tabs are known.
    this.binding.refreshView();
    return true;
  }

  /** Requests the rankings, except final ones that are known already. */
  private requestRankings(): void {
    const { activity } = this.binding;
    if (!activity) return;
    const finalRankings = activity.resultInfo.mapRank;
    for (const { ranktype } of this.tabs) if (!finalRankings.has(ranktype)) sendGetRankInfo(ranktype);
    // Requests the rankings whose ranks have become final since the login.
    sendGetActivityUpdateResultInfo(activity.activityId);
  }

  protected override onNewDay(): void {
    this.requestRankings();
  }

  /** Called when the window opens and after each change: draws the ranking of the selected tab. */
  refresh(activity: ActivityInfo): void {
    const { tab } = this;
    if (!tab) return;
    this.m_strTitle!.text = activity.temActivityDefine.name;
    this.phase = rankPhase(tab, spanOf(activity), CharData.getCurServerTime());
    const finalRanking = activity.resultInfo.mapRank.get(tab.ranktype);
    const ranking = finalRanking ?? this.rankings.get(tab.ranktype);

    this.view.getChild('lod_hero').url = pictureOf(tab.icon3);
    this.drawRanking(tab, ranking);
    this.view.getChild('com_board').getChild('text_mine').text = this.ownText(tab, ranking?.own?.rank ?? 0);
    this.drawTimes(activity, tab, this.phase);
    this.drawTabs(activity);
  }

  /** The selected tab. */
  private get tab(): Tab | undefined {
    return this.tabs[Math.max(this.view.getChild('lst_tab').selectedIndex, 0)];
  }

  /** Draws the entries of a ranking. In some rankings, a tap on an entry opens the player's profile. */
  private drawRanking(tab: Tab, ranking: ActivityRankData | undefined): void {
    const opensProfiles = tab.panelid === PanelManageIdx.COMMON_PLAYER_INFORMATION;
    const headOf = ({ playerUID, strPlayerHead }: ActivityRankItem) =>
      playerUID === CharData.playerUid ? OWN_HEAD : strPlayerHead;
    const places = ranking?.aryRank.map((entry) => ({
      ...entryOf(tab, entry),
      uid: opensProfiles ? entry.playerUID : 0,
      ...(entry.playerUIDType === RANKS_LEGION ? { legion: entry.playerUID } : { head: headOf(entry) }),
      movement: entry.ch,
    }));
    const ownEntry = ranking?.own;
    const own = ownEntry ? { ...entryOf(tab, ownEntry), rank: ownEntry.rank, head: OWN_HEAD } : null;
    const rewardsOf = (rank: number) => this.rewardsOf(tab, rank);
    drawWinner(this.view.getChild('com_winner'), places);
    drawBoard(this.view.getChild('com_board'), { titles: titlesOf(tab), places, own, rewardsOf });
  }

  /** Rewards for a rank in the ranking of a tab. */
  private rewardsOf({ ranktype }: Tab, rank: number): string {
    const rewardTable = tablesOf(this.binding.activity!)[1];
    const row = TemplateReader.getTemplateById(rewardTable, FIRST_REWARD_ROW + ROWS_PER_RANKING * ranktype + rank);
    return row?.rewards ?? '';
  }

  /**
   * Text about the player's own rank, which is 0 if he is not ranked. A player below the level that he needs for this
   * ranking sees that level.
   */
  private ownText(tab: Tab, rank: number): string {
    if (this.phase === RankPhase.SETTLED) {
      const isRewarded = rank > 0 && rank <= MAX_RANK;
      return isRewarded
        ? TemplateReader.getLanguageById2(FINAL_RANK_TEXT, rank)
        : TemplateReader.getLanguageById(NOT_RANKED_TEXT);
    }

    const neededLevel = tab.funid ? FunctionManage.inst.getOpenLV(tab.funid) : 0;
    if (!rank && CharData.lv < neededLevel)
      return TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, neededLevel, tab.functionname);
    return TemplateReader.getLanguageById2(Text.OWN_RANK, rank || '--');
  }

  /** Shows the time until the ranking opens, or until its ranks become final. */
  private drawTimes(activity: ActivityInfo, tab: Tab, phase: RankPhase): void {
    const event = spanOf(activity);
    const nextPhaseAt = phase === RankPhase.CLOSED ? opensAt(tab, event) : settlesAt(tab, event);
    const timeLeft = ComFunConfig.frameTime(Math.ceil(nextPhaseAt - CharData.getCurServerTime()));
    const texts: Record<RankPhase, string> = {
      [RankPhase.CLOSED]: TemplateReader.getLanguageById(Text.STARTS_IN) + timeLeft,
      [RankPhase.RUNS]: TemplateReader.getLanguageById2(Text.ENDS_IN, timeLeft),
      [RankPhase.SETTLED]: '',
    };
    this.view.setPage('cTime', TIME_PAGES[phase]);
    this.view.getChild('com_board').getChild('text_time').text = texts[phase];
  }

  /** Draws the tabs. Each shows the time left for its ranking. */
  private drawTabs(activity: ActivityInfo): void {
    const { tabs } = this;
    const list = this.view.getChild('lst_tab');
    const { selectedIndex } = list;
    list.setRenderer(this, (index: number, item: TabItem) => onRenderTabItem(item, tabs[index], spanOf(activity)));
    list.numItems = tabs.length;
    // Keeps the selected tab.
    list.selectedIndex = Math.max(selectedIndex, 0);
  }

  /** Called every second: updates the times, or everything when the selected ranking opens or settles. */
  override tick(activity: ActivityInfo): void {
    const { tab } = this;
    if (!tab) return;
    const hasNewPhase = rankPhase(tab, spanOf(activity), CharData.getCurServerTime()) !== this.phase;
    if (hasNewPhase) {
      this.refresh(activity);
      sendGetActivityUpdateResultInfo(activity.activityId);
      return;
    }
    this.drawTimes(activity, tab, this.phase);
    this.drawTabs(activity);
  }

  private onClickTabItem(): void {
    this.binding.refreshView();
    this.view.getChild('com_board').getChild('lst_rank').scrollToView(0);
  }
}

function sortedTabs(activity: ActivityInfo): Tab[] {
  const tabs = firstRows<Tab>(activity).filter(({ num: visibility }) => visibility !== HIDDEN);
  return sortTab(tabs, spanOf(activity), CharData.getCurServerTime());
}
