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
import { Text } from '../core/texts';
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

const KING_WAR_EVENT_ID = 3;
const SIDES = [1, 2, 3, 4] as const;
const HELP_ON_PRIZES_TEXT = 9900153;
const NEXT_WAR_TEXT = 601399;
const NEXT_WAR_TOO_TEXT = 601459;
const CLOSES_IN_TEXT = 601665;
const FIGHT_A_TEXT = 601412;
const FIGHT_B_TEXT = 601413;
/** Text ids of the names of the two groups of legions: first before the final of the war, then in the final. */
const GROUP_NAME_TEXTS = [
  [601500, 601501],
  [601502, 601503],
] as const;
const KING_ONLY_TEXT = 601505;
const FINAL_STAGE = 2;
const NO_LEGION = 2;
const RESULTS = 2;

enum State {
  GROUP_A,
  GROUP_B,
  ONE_CONTEST,
  OVER,
  COURT,
  NO_COURT,
  ONE_LEGION,
  NO_GROUPS,
  ATTACKED,
}
const FIGHT_STATES: readonly State[] = [State.GROUP_A, State.GROUP_B, State.ONE_CONTEST];

/** Page of the king war between the legions of a server. Between two wars it shows the king and his ministers. */
export class EveDynasty extends Page<'AcEvent/Com_Dynasty'> {
  private activity: ActivityInfo | null = null;
  private state: State | -1 = -1;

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
    view.getChild('btn_a').onClick(this, () => this.show(State.GROUP_A));
    view.getChild('btn_b').onClick(this, () => this.show(State.GROUP_B));
    const places = view.getChild('com_rank');
    places.setPage('type', RESULTS);
    places.getChild('lst_paiming1').setRenderer(this, this.drawPlace);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    MinisterLogic.sendGetInfo();
    this.state = -1;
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

  private show(state: State): void {
    this.state = state;
    this.updateView();
    this.timeUpdate();
  }

  private chooseState(): State | -1 {
    const { inst } = DynastyLogic;
    const { aryGroup, aryLastGroup, nNextStarTime } = inst.m_data;
    if (NpcCounterattackLogic.inst.isBeforeThrone()) return State.ATTACKED;
    if (!this.activity) {
      if (nNextStarTime < CharData.time) DynastyLogic.sendGetHistoryInfoReq();
      return aryLastGroup.length ? State.COURT : State.NO_COURT;
    }
    if (!aryGroup.length) return State.NO_GROUPS;
    const stage = inst.m_data.getCurState();
    const isOver = CharData.time > inst.getEndTime();
    if (stage === FINAL_STAGE && isOver) return State.OVER;
    if (aryGroup.length === 1 && aryGroup[0].length === 1) return State.ONE_LEGION;
    if (isOver) {
      DynastyLogic.sendGetFactionsInfoReq();
      return this.state;
    }
    if (aryGroup.filter((group) => group.length > 1).length < 2) return State.ONE_CONTEST;
    if (this.state === State.GROUP_A || this.state === State.GROUP_B) return this.state;
    return inst.m_data.getGroupIdx() === 1 ? State.GROUP_B : State.GROUP_A;
  }

  /** Updates the state of the page. Returns true if the state has changed. */
  private updateController(): boolean {
    const state = this.chooseState();
    if (state === this.state) return false;
    this.state = state;
    if (state === State.OVER) DynastyLogic.sendGetFactionsInfoReq();
    return true;
  }

  private updateView(): void {
    const { view, state } = this;
    const { inst } = DynastyLogic;
    const { aryGroup, aryLastGroup } = inst.m_data;
    const row = TemplateReader.getTemplateById(TemplateReader.EVENT, KING_WAR_EVENT_ID);
    view.getChild('title').text = row?.name ?? '';
    view.setPage('type', Math.max(0, state));
    view.getChild('brn_rank').visible = aryLastGroup.some(({ lastRank }) => lastRank > 0);
    if (FIGHT_STATES.includes(state as State)) {
      const group = aryGroup[state === State.GROUP_B ? 1 : 0] ?? [];
      SIDES.forEach((side, i) => this.showLegion(view.getChild(`btn_legion${side}`), group[i]?.factionUid));
    }
    if (state === State.ONE_LEGION) this.showLegion(view.getChild('btn_legion_one'), aryGroup[0]?.[0]?.factionUid);
    if (state !== State.OVER && state !== State.COURT) fillRewards(view.getChild('lst_item'), row?.rewards);
    if (state === State.OVER) {
      const places = view.getChild('com_rank').getChild('lst_paiming1');
      let count = 0;
      while (inst.getDataByRank(count + 1)) count++;
      places.numItems = count;
    }
    if (state === State.COURT) MINISTER_POSTS.forEach((post) => this.showPost(post));
    const stage = inst.m_data.getCurState() === FINAL_STAGE ? 1 : 0;
    view.setPage('time', stage);
    [view.getChild('btn_a'), view.getChild('btn_b')].forEach(
      (button, i) => (button.text = TemplateReader.getLanguageById(GROUP_NAME_TEXTS[stage][i])),
    );
  }

  private showLegion(side: UiOf<'AcEvent/war_side'>, uid = 0): void {
    const legion = uid ? LegionData.getLegionSimpleInfo(uid) : null;
    side.visible = uid > 0;
    side.setPage('show', 1);
    side.setPage('type', legion ? 0 : NO_LEGION);
    side.getChild('com_slot').visible = !!legion;
    if (legion) LegionLogic.updateLeginFlag(side.getChild('com_slot'), legion.strFlagInfo, false, legion.nUID);
    side.getChild('text_name').text = legion
      ? LegionLogic.formatLegionFlagName(legion.strName, legion.strIconName)
      : '';
  }

  private drawPlace(index: number, item: UiOf<'AcEvent/dynasty_rank'>): void {
    const uid = DynastyLogic.inst.getDataByRank(index + 1)?.factionUid ?? 0;
    const legion = LegionData.getLegionSimpleInfo(uid);
    item.setPage('c_own', LegionData.isHaveLegion() && uid === LegionData.inst.legionID);
    item.setPage('c_bg', index % 2);
    item.setPage('c_num', medalPage(index + 1));
    item.getChild('text_num').text = String(index + 1);
    item.getChild('text_name').text = legion
      ? LegionLogic.formatLegionFlagName(legion.strName, legion.strIconName)
      : TemplateReader.getLanguageById(Text.NONE_YET);
    fillRewards(
      item.getChild('lst_rewards'),
      TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_23, index + 1),
    );
  }

  private showPost(post: (typeof MINISTER_POSTS)[number]): void {
    const place = this.view.getChild(`btn_minister${post}`);
    const minister = MinisterLogic.inst.getMinisterDataByMinisterID(post);
    const uid = minister?.playerUID ?? 0;
    const legion = LegionData.getLegionSimpleInfo(minister?.legionUID ?? 0);
    const defaultHero = TemplateReader.getGameConfig(Setting.EMPTY_POSTS).split(',')[post - 1];
    const hero = uid ? minister!.playerHeadInfo.split(':')[0] : defaultHero;
    place.setPage('num', uid ? 0 : 1);
    place.setPage('own', uid > 0 && uid === CharData.playerUid);
    place.getChild('title').text = uid
      ? ComFunConfig.getFormatName(legion?.strIconName ?? '', minister!.playerName)
      : TemplateReader.getLanguageById(Text.VACANT);
    const figure = place.getChild('lod_player');
    if (Number(hero) > 0) showHeroPortrait(figure, null, hero);
    else clearHeroPortrait(figure);
    place.getChild('com_chenhao').getChild('text_name').text =
      TemplateReader.getHeadFrameTemplateByMinisterID(post)?.name ?? '';
    const view = place.getChild('btn_inform');
    view.offAll(this);
    view.onClick(this, () => this.onViewPlayerInfo(post, uid));
  }

  private onViewPlayerInfo(post: number, uid: number): void {
    if (uid) openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid });
    else if (MinisterLogic.inst.isKing()) openPanel(PanelManageIdx.COMMON_MINISTER_FILTER, { ministerID: post });
    else prompt(KING_ONLY_TEXT);
  }

  private timeUpdate(): void {
    if (this.updateController()) this.updateView();
    const { view, state } = this;
    const { inst } = DynastyLogic;
    const now = CharData.time;
    const language = TemplateReader.getLanguageById2;
    const next = inst.m_data.nNextStarTime - now;
    const closes = this.activity?.endTime ?? 0;
    let time = '';
    if ((state === State.COURT || state === State.NO_COURT) && next > 0) {
      const left = ComFunConfig.frameTime(next);
      time = language(Text.WAR_STARTS_IN, left);
      view.getChild('text_time2').text = language(NEXT_WAR_TEXT, left);
      view.getChild('text_notime').text = language(NEXT_WAR_TOO_TEXT, left);
    } else if (state === State.ONE_LEGION || state === State.NO_GROUPS) {
      view.getChild('text_to_end').text = language(CLOSES_IN_TEXT, ComFunConfig.frameTime(Math.max(0, closes - now)));
    } else if (FIGHT_STATES.includes(state as State) || state === State.OVER) {
      time = countDown(now, inst.getStarTime(), inst.getEndTime(), closes);
    }
    for (const name of ['text_time', 'text_time1'] as const) view.getChild(name).text = time;
    this.updateButtons(now);
  }

  private updateButtons(now: number): void {
    const { view, state, activity } = this;
    const { inst } = DynastyLogic;
    const isOn =
      !!activity &&
      ActivityLogic.inst.isStart(activity.activityId) &&
      now >= inst.getStarTime() &&
      now <= inst.getEndTime();
    const ownGroup = isOn ? inst.m_data.getGroupIdx() : -1;
    const isOwn =
      ownGroup >= 0 && ownGroup === (state === State.GROUP_B ? 1 : 0) && FIGHT_STATES.includes(state as State);
    // A player whose legion is in no group may watch the fight of the first group.
    const mayWatch = isOn && ownGroup < 0 && (state === State.GROUP_A || state === State.ONE_CONTEST);
    const go = view.getChild('btn_go');
    go.text = TemplateReader.getLanguageById(
      state === State.GROUP_A ? FIGHT_A_TEXT : state === State.GROUP_B ? FIGHT_B_TEXT : Text.TO_WAR,
    );
    go.enabled = isOwn || mayWatch;
    go.showRedPoint(isOwn);
    view.getChild('btn_a').showRedPoint(ownGroup === 0);
    view.getChild('btn_b').showRedPoint(ownGroup === 1);
  }

  private GoTo(): void {
    if (FIGHT_STATES.includes(this.state as State)) showMap(SceneType.HEGEMONY);
  }

  private onActivity(changed?: { activityId: number }): void {
    this.activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.DYNASTY);
    if (!this.activity) {
      if (DynastyLogic.inst.m_data.nNextStarTime < CharData.time) DynastyLogic.sendGetHistoryInfoReq();
    } else if (changed?.activityId === this.activity.activityId) DynastyLogic.sendGetFactionsInfoReq();
  }
}

const MINISTER_POSTS = [1, 2, 3, 4, 5] as const;
