import { explain } from '../core/explain';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { clearHeroPortrait, showHeroPortrait } from '../core/heroPortrait';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { Setting } from '../core/settings';
import { showMap } from '../core/showMap';
import { TemplateReader } from '../core/TemplateReader';
import { EventTab } from '../core/panelTabs';
import { Text, type TextId } from '../core/texts';
import { DynastyLogic } from '../court/DynastyLogic';
import { MinisterLogic } from '../court/MinisterLogic';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { Page } from '../ui/framework/Page';
import { medalPage } from '../ui/widgets/medals';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { NpcCounterattackLogic } from './NpcCounterattackLogic';
import { countDown } from './warTimes';

// Page of the event dialog for the king war, in which the legions of a server fight for the throne. A war lasts two
// days. On the first day, the legions fight in two groups, and on the second day the winners meet in the final. Between
// two wars, the page shows the king and his ministers.
//
// `chooseState` finds out what the page has to show (`State`), and `updateView` draws it. `timeUpdate` runs every
// second and notices when the state changes.

const SIDES = [1, 2, 3, 4] as const;
const HELP_ON_PRIZES_TEXT = 9900153;
const NEXT_WAR_TEXT = 601399;
const NEXT_WAR_WITHOUT_COURT_TEXT = 601459;
const CLOSES_IN_TEXT = 601665;
const FIGHT_A_TEXT = 601412;
const FIGHT_B_TEXT = 601413;
/** Text ids of the names of the two groups of legions: first before the final of the war, then in the final. */
const GROUP_NAME_TEXTS = [
  [601500, 601501],
  [601502, 601503],
] as const;
const KING_ONLY_TEXT = 601505;
/** The war lasts two days. The winners of both groups meet in the final on the second day. */
const FINAL_STAGE = 2;
/** Page `type` of the ranking `com_rank` that lists results. */
const RESULTS = 2;
/** Page `type` of a side of the war. */
enum Side {
  LEGION = 0,
  EMPTY = 2,
}
const MINISTER_POSTS = [1, 2, 3, 4, 5] as const;

/** What the page shows. The values are the pages of its controller `type`. */
enum State {
  /** The page has been opened after the first day of a war, and the groups of the final have not arrived yet. */
  UNKNOWN = -1,
  /** The fight of the first or the second group of legions. The player can change between them. */
  GROUP_A,
  GROUP_B,
  /** Only one group has legions that fight each other. */
  ONE_CONTEST,
  /** Ranking after the final. */
  OVER,
  /** The time between two wars: shows the king and his ministers. */
  COURT,
  /** Before the first war there is no king. */
  NO_COURT,
  /** Only one legion takes part, so there is no fight. */
  ONE_LEGION,
  NO_GROUPS,
  /** The first war cannot begin before the counterattack (computer players attack the cities) has ended. */
  ATTACKED,
}
const FIGHT_STATES: readonly State[] = [State.GROUP_A, State.GROUP_B, State.ONE_CONTEST];

/** Page of the king war between the legions of a server. Between two wars it shows the king and his ministers. */
export class EveDynasty extends Page<'AcEvent/Com_Dynasty'> {
  private activity: ActivityInfo | null = null;
  private state = State.UNKNOWN;

  constructor() {
    super('AcEvent/Com_Dynasty');
    const { view } = this;
    view.getChild('lod_pic').url = ResConfig.getDynastyBg();
    view.getChild('lod_bg').url = ResConfig.getDynastyBg();
    for (const [name, text] of [
      ['btn_help', Text.KING_WAR_HELP],
      ['btn_help1', HELP_ON_PRIZES_TEXT],
    ] as const) {
      const button = view.getChild(name);
      button.onClick(this, () => explain(text, button));
    }
    view.getChild('btn_more').onClick(this, () => openPanel(PanelManageIdx.DYNASTY_RANKING_REWARD));
    view.getChild('brn_rank').onClick(this, () => openPanel(PanelManageIdx.DYNASTY_RANKING, { param: 'LastRanking' }));
    view.getChild('brn_dachen').onClick(this, () => openPanel(PanelManageIdx.COMMON_MINISTER));
    view.getChild('btn_go').onClick(this, this.GoTo);
    view.getChild('btn_a').onClick(this, () => this.showState(State.GROUP_A));
    view.getChild('btn_b').onClick(this, () => this.showState(State.GROUP_B));
    const places = view.getChild('com_rank');
    places.setPage('type', RESULTS);
    places.getChild('lst_paiming1').setRenderer(this, this.drawPlace);
  }

  /** Shows the present state of the war, and requests the ministers. */
  override onDisplay(): boolean {
    super.onDisplay();
    MinisterLogic.sendGetInfo();
    // Forgets the group that the player has looked at, so that the page opens with his own group.
    this.state = State.UNKNOWN;
    this.update();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.onActivity);
    GameEventManager.on(GameEventType.DYNASTY_LOGIC_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.MINISTER_LOGIC_UPDATE, this, this.onMinisters);
    return true;
  }

  private update(): void {
    this.activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.DYNASTY);
    this.updateController();
    this.updateView();
    this.timeUpdate();
  }

  private onMinisters(): void {
    if (this.state === State.COURT) this.update();
  }

  private showState(state: State): void {
    this.state = state;
    this.updateView();
    this.timeUpdate();
  }

  /** Finds what the page has to show now. */
  private chooseState(): State {
    if (NpcCounterattackLogic.inst.isBeforeThrone()) return State.ATTACKED;
    const isWarHeld = !!this.activity;
    return isWarHeld ? this.stateOfWar() : this.stateBetweenWars();
  }

  /** State of the current war. Groups of legions fight on the first day, and their winners in the final on the second. */
  private stateOfWar(): State {
    const { inst } = DynastyLogic;
    const { aryGroup: groups } = inst.m_data;
    if (!groups.length) return State.NO_GROUPS;
    const isTodaysFightOver = CharData.time > inst.getEndTime();
    const isWarOver = isTodaysFightOver && this.isFinal;
    if (isWarOver) return State.OVER;
    const isOnlyLegion = groups.length === 1 && groups[0].length === 1;
    if (isOnlyLegion) return State.ONE_LEGION;
    return isTodaysFightOver ? this.stateBeforeFinal() : this.stateOfFight(groups);
  }

  /** A group with a single legion has no fight. */
  private stateOfFight(groups: readonly (readonly unknown[])[]): State {
    const groupsThatFight = groups.filter((legions) => legions.length > 1);
    return groupsThatFight.length > 1 ? this.stateOfShownGroup() : State.ONE_CONTEST;
  }

  /** Requests the groups of the final. Until they arrive, the page keeps its state. */
  private stateBeforeFinal(): State {
    DynastyLogic.sendGetFactionsInfoReq();
    return this.state;
  }

  private get isFinal(): boolean {
    return DynastyLogic.inst.m_data.getCurState() === FINAL_STAGE;
  }

  /** The king and his ministers, if there has been a war. Requests the date of the next war if it is unknown. */
  private stateBetweenWars(): State {
    const { aryLastGroup: lastResult, nNextStarTime } = DynastyLogic.inst.m_data;
    const isDateOutdated = nNextStarTime < CharData.time;
    if (isDateOutdated) DynastyLogic.sendGetHistoryInfoReq();
    return lastResult.length ? State.COURT : State.NO_COURT;
  }

  /** The group that the player is looking at; when the page opens, the group of his own legion. */
  private stateOfShownGroup(): State {
    const { state } = this;
    if (state === State.GROUP_A || state === State.GROUP_B) return state;
    return DynastyLogic.inst.m_data.getGroupIdx() === 1 ? State.GROUP_B : State.GROUP_A;
  }

  private get isFightShown(): boolean {
    return FIGHT_STATES.includes(this.state);
  }

  /** Index of the group whose fight is shown. */
  private get shownGroup(): number {
    return this.state === State.GROUP_B ? 1 : 0;
  }

  /** Updates the state of the page. Returns true if the state has changed. */
  private updateController(): boolean {
    const state = this.chooseState();
    if (state === this.state) return false;
    this.state = state;
    if (state === State.OVER) DynastyLogic.sendGetFactionsInfoReq();
    return true;
  }

  /** Draws what belongs to the present state: the legions that fight, the ranking, or the king and his ministers. */
  private updateView(): void {
    const { view, state } = this;
    const { aryLastGroup: lastResult } = DynastyLogic.inst.m_data;
    const row = TemplateReader.getTemplateById(TemplateReader.EVENT, EventTab.KING_WAR);
    view.getChild('title').text = row?.name ?? '';
    // The page shows the first group until the state is known.
    const shownState = state === State.UNKNOWN ? State.GROUP_A : state;
    view.setPage('type', shownState);
    view.getChild('brn_rank').visible = lastResult.some(({ lastRank }) => lastRank > 0);
    switch (state) {
      case State.OVER:
        this.showRanking();
        break;
      case State.COURT:
        MINISTER_POSTS.forEach((post) => this.showPost(post));
        break;
      default:
        this.showLegions();
        fillRewards(view.getChild('lst_item'), row?.rewards);
    }
    this.showGroupNames();
  }

  /** Shows the legions of the selected group, or the only legion that takes part. */
  private showLegions(): void {
    const { view } = this;
    const { aryGroup: groups } = DynastyLogic.inst.m_data;
    if (this.isFightShown) {
      const legions = groups[this.shownGroup] ?? [];
      const sides = SIDES.map((side) => view.getChild(`btn_legion${side}`));
      const distance = sides[1].x - sides[0].x;
      sides.forEach((side, i) => {
        this.showLegion(side, legions[i]?.factionUid);
        // Fewer than four legions stand in the middle too.
        side.x = (view.width - side.width) / 2 + (i - (legions.length - 1) / 2) * distance;
      });
    } else if (this.state === State.ONE_LEGION)
      this.showLegion(view.getChild('btn_legion_one'), groups[0]?.[0]?.factionUid);
  }

  /** Lists the legions after the final, and their rewards. */
  private showRanking(): void {
    let legionCount = 0;
    while (DynastyLogic.inst.getDataByRank(legionCount + 1)) legionCount++;
    this.view.getChild('com_rank').getChild('lst_paiming1').numItems = legionCount;
  }

  /** Names the two groups. They have other names in the final. */
  private showGroupNames(): void {
    const { view, isFinal } = this;
    const nameTexts = GROUP_NAME_TEXTS[isFinal ? 1 : 0];
    view.setPage('time', isFinal);
    [view.getChild('btn_a'), view.getChild('btn_b')].forEach(
      (button, i) => (button.text = TemplateReader.getLanguageById(nameTexts[i])),
    );
  }

  /**
   * Shows the flag and the name of a legion that fights. Without a `uid`, the side is hidden. If the client does not know
   * the legion, the side is empty.
   */
  private showLegion(side: UiOf<'AcEvent/war_side'>, uid = 0): void {
    const legion = uid ? LegionData.getLegionSimpleInfo(uid) : null;
    const flag = side.getChild('com_slot');
    const name = side.getChild('text_name');
    side.visible = uid > 0;
    side.setPage('show', true);
    side.setPage('type', legion ? Side.LEGION : Side.EMPTY);
    flag.visible = !!legion;
    const onMap = false;
    if (legion) LegionLogic.updateLeginFlag(flag, legion.strFlagInfo, onMap, legion.nUID);
    name.text = legion ? LegionLogic.formatLegionFlagName(legion.strName, legion.strIconName) : '';
  }

  /** Draws a legion in the ranking after the final, with its rewards. */
  private drawPlace(index: number, item: UiOf<'AcEvent/dynasty_rank'>): void {
    const rank = index + 1;
    const uid = DynastyLogic.inst.getDataByRank(rank)?.factionUid ?? 0;
    const legion = LegionData.getLegionSimpleInfo(uid);
    item.setPage('c_own', LegionData.isHaveLegion() && uid === LegionData.inst.legionID);
    item.setPage('c_bg', index % 2);
    item.setPage('c_num', medalPage(rank));
    item.getChild('text_num').text = String(rank);
    item.getChild('text_name').text = legion
      ? LegionLogic.formatLegionFlagName(legion.strName, legion.strIconName)
      : TemplateReader.getLanguageById(Text.NONE_YET);
    fillRewards(item.getChild('lst_rewards'), TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_23, rank));
  }

  /** Shows the king or a minister with his title. A vacant post shows a hero of the game instead. */
  private showPost(post: (typeof MINISTER_POSTS)[number]): void {
    const place = this.view.getChild(`btn_minister${post}`);
    const minister = MinisterLogic.inst.getMinisterDataByMinisterID(post);
    const uid = minister?.playerUID ?? 0;
    const isVacant = !uid;
    const legion = LegionData.getLegionSimpleInfo(minister?.legionUID ?? 0);
    place.setPage('num', isVacant);
    place.setPage('own', uid > 0 && uid === CharData.playerUid);
    place.getChild('title').text = isVacant
      ? TemplateReader.getLanguageById(Text.VACANT)
      : ComFunConfig.getFormatName(legion?.strIconName ?? '', minister!.playerName);
    const hero = isVacant ? heroOfVacantPost(post) : avatarOf(minister!);
    const portrait = place.getChild('lod_player');
    if (Number(hero) > 0) showHeroPortrait(portrait, null, hero);
    else clearHeroPortrait(portrait);
    place.getChild('com_chenhao').getChild('text_name').text =
      TemplateReader.getHeadFrameTemplateByMinisterID(post)?.name ?? '';
    const button = place.getChild('btn_inform');
    button.offAll(this);
    button.onClick(this, () => this.onViewPlayerInfo(post, uid));
  }

  /** Opens the profile of a minister. For a vacant post, lets the king appoint a player. */
  private onViewPlayerInfo(post: number, uid: number): void {
    if (uid) openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid });
    else if (MinisterLogic.inst.isKing()) openPanel(PanelManageIdx.COMMON_MINISTER_FILTER, { ministerID: post });
    else prompt(KING_ONLY_TEXT);
  }

  /** Called every second: updates the state of the page, its countdown and its buttons. */
  private timeUpdate(): void {
    if (this.updateController()) this.updateView();
    this.showCountdown();
    this.updateButtons();
  }

  /** Shows the time until the next war, until the fight begins or ends, or until a page without a fight closes. */
  private showCountdown(): void {
    const { inst } = DynastyLogic;
    const closesAt = this.activity?.endTime ?? 0;
    switch (this.state) {
      case State.COURT:
      case State.NO_COURT:
        this.showTimeToNextWar();
        break;
      case State.ONE_LEGION:
      case State.NO_GROUPS:
        this.showTimeToClosing(closesAt);
        break;
      case State.ATTACKED:
      case State.UNKNOWN:
        // The date of the next fight is not known yet.
        this.showWarCountdown('');
        break;
      default:
        this.showWarCountdown(countDown(CharData.time, inst.getStarTime(), inst.getEndTime(), closesAt));
    }
  }

  private showWarCountdown(countdown: string): void {
    for (const name of ['text_time', 'text_time1'] as const) this.view.getChild(name).text = countdown;
  }

  /** Shows how long it takes until the next war, if its date is known. */
  private showTimeToNextWar(): void {
    const { view } = this;
    const language = TemplateReader.getLanguageById2;
    const secondsLeft = DynastyLogic.inst.m_data.nNextStarTime - CharData.time;
    const isDateKnown = secondsLeft > 0;
    if (!isDateKnown) {
      this.showWarCountdown('');
      return;
    }
    const timeLeft = ComFunConfig.frameTime(secondsLeft);
    // The page has different texts with and without a king.
    view.getChild('text_time2').text = language(NEXT_WAR_TEXT, timeLeft);
    view.getChild('text_notime').text = language(NEXT_WAR_WITHOUT_COURT_TEXT, timeLeft);
    this.showWarCountdown(language(Text.WAR_STARTS_IN, timeLeft));
  }

  private showTimeToClosing(closesAt: number): void {
    const timeLeft = ComFunConfig.frameTime(Math.max(0, closesAt - CharData.time));
    this.view.getChild('text_to_end').text = TemplateReader.getLanguageById2(CLOSES_IN_TEXT, timeLeft);
    this.showWarCountdown('');
  }

  /** Updates the button to the map of the war, and the red dots at the fight of the player's legion. */
  private updateButtons(): void {
    const { view } = this;
    const isFighting = this.isFightOn();
    // -1 if the player's legion is in no group.
    const ownGroup = DynastyLogic.inst.m_data.getGroupIdx();
    // The map shows a player the fight of his own group, and all other players that of the first group.
    const groupOnMap = Math.max(0, ownGroup);
    const isGroupOnMapSelected = this.isFightShown && this.shownGroup === groupOnMap;
    const canGo = isFighting && isGroupOnMapSelected;
    const go = view.getChild('btn_go');
    go.text = TemplateReader.getLanguageById(this.fightText());
    go.enabled = canGo;
    go.showRedPoint(canGo && ownGroup >= 0);
    view.getChild('btn_a').showRedPoint(isFighting && ownGroup === 0);
    view.getChild('btn_b').showRedPoint(isFighting && ownGroup === 1);
  }

  private isFightOn(): boolean {
    const { activity } = this;
    const { inst } = DynastyLogic;
    const now = CharData.time;
    const hasBegun = !!activity && ActivityLogic.inst.isStart(activity.activityId);
    return hasBegun && now >= inst.getStarTime() && now <= inst.getEndTime();
  }

  private fightText(): TextId {
    if (this.state === State.GROUP_A) return FIGHT_A_TEXT;
    return this.state === State.GROUP_B ? FIGHT_B_TEXT : Text.TO_WAR;
  }

  /** Opens the map on which the legions fight. */
  private GoTo(): void {
    if (this.isFightShown) showMap(SceneType.HEGEMONY);
  }

  /** Requests new data when the war is announced, changed or over. `changed` is the activity that has changed. */
  private onActivity(changed?: { activityId: number }): void {
    this.activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.DYNASTY);
    if (!this.activity) {
      const isDateOutdated = DynastyLogic.inst.m_data.nNextStarTime < CharData.time;
      if (isDateOutdated) DynastyLogic.sendGetHistoryInfoReq();
    } else if (changed?.activityId === this.activity.activityId) DynastyLogic.sendGetFactionsInfoReq();
  }
}

/** Hero id of a minister's avatar. Format of `playerHeadInfo`: "hero:frame". */
function avatarOf({ playerHeadInfo }: { playerHeadInfo: string }): string {
  return playerHeadInfo.split(':')[0];
}

/** Hero whose portrait a vacant post shows. The setting lists one for each post. */
function heroOfVacantPost(post: number): string {
  return TemplateReader.getGameConfig(Setting.EMPTY_POSTS).split(',')[post - 1];
}
