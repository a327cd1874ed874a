/*
 * Lets the player put heroes on the places of a board, checks the team and hands it to whoever
 * opened the window. Opening sorts the given heroes into lists by job, fills the board with a
 * starting team and only then subscribes to input and game events. Clicks, drags and recommended
 * line-ups change the inherited board and end in update(), which redraws the list, unions,
 * recommendation, figures and links from it. Confirming runs the checks and may stop at a question
 * whose answer starts the save again. An accepted team is either sent for saving, with the
 * callback waiting for the update event, or handed over at once.
 */
import { BattleViewLogic } from '../battle/view/BattleViewLogic';
import { HeroCityWarState } from '../citywar/HeroCityWarState';
import { HeroState } from '../citywar/HeroState';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { MessageBoxID } from '../core/MessageBoxID';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import type { PointerInfo } from '../engine/Input';
import type { Skeleton } from '../engine/Skeleton';
import { stage } from '../engine/Stage';
import { Tween } from '../engine/Tween';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { Proto, type Reply } from '../proto/Proto';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { SkeletonTemplet } from '../ui/framework/SkeletonTemplet';
import { TweenEffect } from '../ui/framework/TweenEffect';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { CommonLabelControllerParam } from '../ui/widgets/CommonLabelControllerParam';
import { MessageBox } from '../ui/widgets/MessageBox';
import { openPanel } from '../ui/widgets/openPanel';
import { prompt } from '../ui/widgets/prompt';
import { BanLogic } from './BanLogic';
import { ComHero } from './ComHero';
import type { HeroDataClass } from './HeroDataClass';
import { HeroData } from './HeroData';
import { BARRED, EXCLUDED, FREE, HeroTeam_CityTeamData, type HeroTeam_Hero } from './HeroTeam_Hero';
import { BRIEF_TIPS } from './HeroTeamLinkEffect';
import { HeroTeamLogic } from './HeroTeamLogic';
import type { HeroTeamParam } from './HeroTeamParam';
import type { HeroTeamRebirth_TeamData } from './HeroTeamRebirthData';
import { HeroTeamRules } from './HeroTeamRules';
import { isActive, type Link } from './linkGroups';

const { API } = Proto;
/**
 * The constants from here down to MUCH_WEAKER are ids of texts, given to prompt or to
 * TemplateReader.
 */
const FIGHT = 105075;
const CONFIRM = 105012;
const AUTO = 106006;
const NOT_AVAILABLE = 106022;
const NO_ROOM = 106021;
const NOBODY = 108214;
const WRONG_NUMBER = 105363;
const AGAINST_RULES = 700;
const HEROES_OF = 106129;
const NO_TROOPS_LED = 201213;
const GAINED_LINKS = 110130;
const MORE_FIT_IN = 105635;
const STRONGER_TEAM = 105640;
const MUCH_WEAKER = 105641;
const REFUSED_SOUND = 110;
/**
 * Key of a game config entry, not the share itself: isShowPowerMB looks the factor up by it.
 */
const WEAK_SHARE = 701019;
/**
 * Distance in stage units that the pointer must cover in x or y before a press counts as a drag. A
 * press that stays below it takes the hero off the board on release.
 */
const DRAG_FROM = 5;
/** Later steps of the tutorial show new links in short. */
const LAST_STEP_WITH_LINKS = 200;
/**
 * Highest getMaxCityId value at which warn still points out a stronger team: 14 asks, 15 does not.
 */
const LAST_GUIDED_CITY = 14;
/**
 * Index 0 serves places 0 to 2, index 1 the places from BACK_ROW on, whose figures are drawn a
 * little smaller. TROOP_SCALE is read in the same way.
 */
const HERO_SCALE = [0.45, 0.4];
const TROOP_SCALE = [0.25, 0.2];
const BACK_ROW = 3;
/**
 * Lowest and highest key, both included, that eventHeroTeamUpdate accepts besides the window's own
 * type. Officer teams are saved under an id built from type and group, so their key differs from
 * the type.
 */
const OFFICER_KEYS = [210, 210005];
/**
 * Teams of these types are not sent for saving; onComplete passes them straight to the callback.
 */
const KEEP_OWN_TEAMS: readonly number[] = [
  BattleType.COMBAT_TYPE_GROUPS, BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY, BattleType.COMBAT_TYPE_TOWER, BattleType.COMBAT_TYPE_ZSXY_ZS,
];

/** How the list shows a hero who is busy elsewhere. */
const BUSY_PAGES: Partial<Record<HeroState, number>> = { [HeroState.RMAP]: 5, [HeroState.DYNASTY]: 11, [HeroState.CAMP]: 6 };

type Cell = UiOf<'HeroTeam/candidate'>;

/** One place of the board on the screen. */
interface Place {
  /**
   * The part that carries the figures and follows the pointer in a drag. It is visible only while
   * a hero stands here.
   */
  com: UiOf<'HeroTeam/place'>;
  /**
   * Stays where it is during a drag, so hits are tested against it and the highlight pages are set
   * on it.
   */
  ground: UiOf<'HeroTeam/place_bg'>;
  /**
   * Position of com as first laid out, to which showPlace returns it.
   */
  homeX: number;
  homeY: number;
  /**
   * The id is kept even while figure is null because its file is not ready yet; showFigure relies
   * on that to try again.
   */
  hero: { id: number; figure: Skeleton | null };
  troop: { id: number; figure: Skeleton | null };
}

/** The window in which a team is set up: heroes below, the board above. */
export class HeroTeam extends HeroTeamRules {
  /**
   * Shares its index with the inherited board: places[i] shows board[i].
   */
  private readonly places: Place[];
  /**
   * The heroes that pass the job and country tabs; the list widget's indexes refer to this array.
   * With no country chosen it is the very array held in m_mapHeroData, so changing it in place
   * would change that list too.
   */
  private m_aryHero: HeroTeam_Hero[] = [];
  /**
   * Index of the chosen job tab and at the same time the key into m_mapHeroData.
   */
  private m_nListJobIdx = 0;
  /**
   * Place that is being pressed or dragged, -1 when there is none.
   */
  private m_nPosIdx = -1;
  /**
   * Hero ids of the board as last drawn, joined by colons with 0 for an empty place.
   * flashCountries splits it again to find out who is new.
   */
  private m_strHeroID = '';
  /** Heroes who have just been placed. */
  private joined: number[] = [];
  private links: readonly Link[] = [];
  /** Active links by country. */
  private linksOf = new Map<number, number>();
  /**
   * Power now on display. A negative value makes showPower write the next number directly instead
   * of rolling up to it.
   */
  private shownPower = -1;
  /**
   * Objects of the running number tweens, kept so that stopRolling can clear them.
   */
  private rolling: { value: number }[] = [];
  /**
   * x and y are the last stage position that counted, dx and dy the pointer's offset from com in
   * its parent's coordinates, and moved tells a drag from a click.
   */
  private press = { x: 0, y: 0, dx: 0, dy: 0, moved: false };
  /** Warnings that the player has gone past. */
  private readonly m_saveParam = { isJumpBindArmy: false, isJumpPower: false };

  /**
   * Sets up what outlasts a single opening: places, list renderer, tabs and button handlers.
   * Handlers that must go when the window hides belong in listen instead.
   */
  constructor() {
    super('HeroTeam', 'HeroTeam');
    const view = this.m_comBase;
    const team = view.getChild('com_team') as unknown as UiComponent;
    this.places = Array.from({ length: HeroTeamRules.MAX_POS_VALUE }, (_, i) => {
      const com = team.findChild(`com_icon_${i}`) as Place['com'];
      return { com, ground: team.findChild(`com_icon_bg_${i}`) as Place['ground'], homeX: com.x, homeY: com.y, hero: { id: 0, figure: null }, troop: { id: 0, figure: null } };
    });
    const list = view.getChild('list_hero');
    // A virtual list reuses its cells while scrolling, so onRenderHeroItem has to reset whatever
    // an earlier hero left in a cell.
    list.setVirtual();
    list.setRenderer(this, this.onRenderHeroItem);
    this.makeTabs();
    view.getChild('btn_auto').onClick(this, this.onClickAuto);
    view.getChild('btn_ok').onClick(this, this.onClickSave);
    view.getChild('btn_lineup').onClick(this, () => openPanel(PanelManageIdx.HERO_TEAM_LINE_UP, { nFormationID: this.type }));
    view.getChild('com_team_item').onClick(this, this.openFilter);
    view.getChild('btn_jump').onClick(this, () => ManageBasis.PanelManage.showPanel(PanelManageIdx.PUB_DLG));
    // With 0, showFoodSources asks for the full food cost of the present team.
    view.getChild('btn_buy').onClick(this, () => this.showFoodSources(0));
    view.getChild('btn_tip').onClick(this, this.scrollToFallen);
    // The arrow reads links at the moment of the click, so the panel gets the result of the latest
    // updateLink.
    view.getChild('btn_assist').onClick(this, () => openPanel(PanelManageIdx.HERO_LINK, { aryHero: this.links }));
    view.getChild('n93').onClick(this, () => view.getChild('text_name').focus());
    view.getChild('add').onClick(this, () => view.setPage('c_tips', 0));
    view.getChild('btn_army_tips').onClick(this, () => openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { LgID: 9900116, button: view.getChild('btn_army_tips') }));
    view.getChild('btn_auto').getChild('title').text = TemplateReader.getLanguageById(AUTO);
    view.getChild('com_cost_food').getChild('icon').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD);
  }

  /**
   * Runs both tab rows through the same code; each entry holds the list, its highest index, a
   * function that names an index and a setter for the choice. Tab 0 carries the general text
   * instead of a name, hence one item more than the highest index: a count of 5 gives tabs 0 to 5.
   */
  private makeTabs(): void {
    const view = this.m_comBase;
    const all = TemplateReader.getLanguageById(105051);
    const tabs = [
      [view.getChild('list_title'), GameDataConfig.HERO_JOB_END, (i: number) => HeroData.getJobName(i), (i: number) => (this.m_nListJobIdx = i)],
      [view.getChild('list_county'), GameDataConfig.HERO_COUNTRY_END, (i: number) => HeroData.getCountry(i).text, (i: number) => (this.m_nListCountIdx = i)],
    ] as const;
    for (const [list, count, nameOf, choose] of tabs) {
      list.itemRenderer = (index, tab) => ((tab as unknown as UiOf<'HeroTeam/tab_small'>).getChild('title').text = index ? nameOf(index) : all);
      list.numItems = count + 1;
      list.on('clickitem', this, () => {
        // The choice must be stored before update(), which picks the shown heroes by it.
        choose(list.selectedIndex);
        this.update();
      });
    }
  }

  // Opening and closing

  override onDisplay(record: HeroTeamParam): boolean {
    super.onDisplay(record);
    this.m_param = record;
    // Warnings are skipped for one opening at a time, so both questions may come up again now.
    Object.assign(this.m_saveParam, { isJumpBindArmy: false, isJumpPower: false });
    this.m_strHeroID = '';
    this.joined = [];
    // Null means that there are no ban rules, and mayFight then leaves out that check.
    this.m_banLogic = record.strBan ? new BanLogic(record.strBan) : null;
    this.m_comBase.visible = !record.isOnlyTeamRebirth;
    this.m_temFormation = TemplateReader.getTemplateById(TemplateReader.FORMATION, this.type);
    // This writes into the caller's record: opening again with the same object reuses the list
    // made the first time.
    record.aryHero ??= HeroTeamRules.getHeroList(record.strBan);
    this.m_nListJobIdx = this.m_nListCountIdx = 0;
    this.m_nPosIdx = -1;
    HeroTeamRules.FilterIdx = 0;
    const { min, max } = this.parseHeroNum(this.type);
    this.m_nMinHeroValue = min;
    this.m_nMaxHeroValue = max;
    // The order matters from here on. The candidates must be known before heroes can be placed,
    // and updateUI clears the board, so the starting team has to come after both.
    this.sortCandidates(record.aryHero);
    this.updateUI();
    // A 0 marks an empty place and is skipped without shifting the others: ids 5, 0, 7 are meant
    // for places 0 and 2.
    this.startingTeam().forEach((id, place) => id && this.addToTeam(Number(id), place));
    this.update();
    // Looks for fallen heroes in m_aryHero, which the update() above has just filled.
    this.onScroll();
    this.m_comBase.getChild('list_hero').scrollToView(0);
    TweenEffect.clearTweenEffect();
    if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
    this.listen();
    // The answer comes in through a handler that listen() registers, so the request has to follow
    // it.
    if (this.isUseState()) ManageBasis.classes.CityWarLogic?.getPlayerDispatchGroup(2);
    // Tells the player at once when the team cannot reach its minimum: 2 usable heroes with a
    // minimum of 3 bring the prompt, but the window stays open.
    if (this.type === BattleType.COMBAT_TYPE_GROUPS && this.candidates.filter((one) => this.isUsable(one)).length < min) prompt(105546);
    // The way to the tavern shows when that function is open and even the recommended team falls
    // short of the minimum. The recommendation is up to date because update() has already run.
    const tavern = ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.HOME_PUB) && this.m_aryRecommendTeam.length < min;
    this.m_comBase.getChild('btn_jump').visible = tavern;
    return true;
  }

  /**
   * Groups the heroes by the job in their template row and sorts each group. A hero without a row
   * is left out altogether, so each candidate kept has its temHero. The candidate objects are
   * changed in place, not copied.
   */
  private sortCandidates(heroes: readonly HeroTeam_Hero[]): void {
    const { nCityID } = this.m_param;
    // Stays 0 unless the formation allows revival. Otherwise the row for the player's VIP level
    // gives the number, and a missing row or field counts as 0 as well.
    const revivals = Number(this.m_temFormation?.allowRebirth) === 1
      ? Number((TemplateReader.getTemplateById(TemplateReader.VIP, ManageBasis.CharData.vipLv) as { rebirthCount?: unknown } | undefined)?.rebirthCount ?? 0) : 0;
    // Key 0 belongs to the first job tab, so its list has to exist even when there are no heroes.
    this.m_mapHeroData = new Map([[0, []]]);
    this.m_mapHeroPotential = new Map();
    for (const candidate of heroes) {
      const row = TemplateReader.getTemplateById(TemplateReader.HERO, candidate.heroData.id);
      if (!row) continue;
      Object.assign(candidate, { temHero: row, nCityID, nMaxRebirthValue: revivals });
      // Kept by hero id for the ban check in mayFight.
      this.m_mapHeroPotential.set(candidate.heroData.id, Number(candidate.heroData.potential));
      const job = Number(row.job);
      if (!this.m_mapHeroData.has(job)) this.m_mapHeroData.set(job, []);
      this.m_mapHeroData.get(job)!.push(candidate);
      this.candidates.push(candidate);
    }
    for (const list of this.m_mapHeroData.values()) this.onSortHero(list);
  }

  /** Template ids by place. */
  private startingTeam(): (number | string)[] {
    // There are three sources, tried in this order: two battle types take the stored team of the
    // group, then a comma-separated list in the record wins, and last comes the team kept for this
    // type.
    const { strSpecifiedDefaultHero, nGroupUID } = this.m_param;
    // Uids of 0 or below stand for empty places and become 0 rather than being dropped, so the
    // index remains the place: 31, -1, 42 yields an id, 0 and an id.
    const toIds = (uids: readonly (number | string)[]) => uids.map((uid) => (Number(uid) > 0 ? HeroData.HeroUidToId(uid) : 0));
    if (this.type === BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY || this.type === BattleType.COMBAT_TYPE_OFFICER) {
      return toIds(ManageBasis.classes.CommonBattleTeamData?.inst.tem_MapHero[nGroupUID]?.heros ?? []);
    }
    return strSpecifiedDefaultHero ? strSpecifiedDefaultHero.split(',') : HeroTeamLogic.getHeroTeam(this.type);
  }

  /**
   * Each handler is registered with this as its caller, which lets onHide remove them by caller.
   * Moves and releases are heard on the stage and not on the board, because the pointer can leave
   * the board during a drag.
   */
  private listen(): void {
    const on = (type: string, method: (...args: never[]) => void) => GameEventManager.on(type, this, method);
    const view = this.m_comBase.getChild('com_team');
    view.on('down', this, this.onPress);
    stage.on('move', this, this.onMove);
    stage.on('up', this, this.onRelease);
    on(GameEventType.HERO_TEAM_UPDATE, this.eventHeroTeamUpdate);
    // Figures that could not be created before are tried again by this redraw, through showFigure.
    on(GameEventType.SKELETON_TEMPLET_COMPLETE, this.updateTeam);
    for (const type of [GameEventType.HERO_STATUS_UPDATE, GameEventType.CAMP_HERO_UPDATA, GameEventType.HERO_UPDATA]) on(type, this.refreshHeroes);
    on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this.showFood);
    on(GameEventType.HERO_TEAM_FILTER_UPDATE, this.eventHeroTeamFilterUpdate);
    GameEventManager.onMsg(API.ProtoHero_HeroBindArmyReq, this, this.refreshHeroes);
    GameEventManager.onMsg(API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq, this, this.eventCityWarGetPlayerDispatchGroupResp);
  }

  private openFilter(): void {
    // The panel takes the button's stage position as one string, such as 120,640.
    const { x, y } = this.m_comBase.getChild('com_team_item').localToStage();
    openPanel(PanelManageIdx.HERO_TEAM_FILTER, { param: `${x},${y}` });
  }

  private eventHeroTeamFilterUpdate(index: number): void {
    if (index < 0) return;
    // FilterIdx is static and so outlives this opening, which is why onDisplay sets it back to 0.
    HeroTeamRules.FilterIdx = index;
    this.refreshHeroes();
  }

  /** The groups that fight for this city: heroes are revived by whole groups. */
  private eventCityWarGetPlayerDispatchGroupResp(reply: Reply<'ProtoCityWar_CityWarGetPlayerDispatchGroupReq'>): void {
    for (const group of reply.groups) {
      if (group.cityId !== this.m_param.nCityID) continue;
      const teamData = new HeroTeam_CityTeamData();
      teamData.nTeamID = group.groupUid;
      // Entries are divided by | and begin with the hero id before the first underscore:
      // 12_80|15_0| gives 12 and 15, and the empty rest after the last bar is dropped.
      teamData.aryHeroID = group.heroStr.split('|').filter(Boolean).map((hero) => Number(hero.split('_')[0]));
      // All members of a group get the same teamData object.
      for (const candidate of this.candidates) if (teamData.aryHeroID.includes(candidate.heroData.id)) candidate.teamData = teamData;
    }
    this.refreshHeroes();
    // A window opened for revival alone was made invisible in onDisplay. It ends here, after
    // refreshHeroes has rebuilt the list that onTeamRebirth reads.
    if (!this.m_param.isOnlyTeamRebirth) return;
    this.onTeamRebirth();
    this.closeInterface();
  }

  /**
   * Gathers the teams of the fallen heroes for the revival panel. The map is keyed by team, so two
   * fallen heroes of team 7 and one of team 9 make two entries. It searches m_aryHero, so the
   * chosen tabs limit what is found.
   */
  private onTeamRebirth(): void {
    const teams = new Map<number, HeroTeamRebirth_TeamData>();
    for (const candidate of this.m_aryHero) {
      if (!this.hasFallen(candidate)) continue;
      const { teamData: { nTeamID, aryHeroID }, nCityID, nRebirthValue, nMaxRebirthValue } = candidate;
      teams.set(nTeamID, { nTeamID, aryHeroID, nCityID, nRebirthValue, nMaxRebirthValue });
    }
    openPanel(PanelManageIdx.HERO_TEAM_REBIRTH_WND, { aryTeam: [...teams.values()] });
  }

  private refreshHeroes(): void {
    // Takes the current data object for each hero and keeps the old one if the id is no longer
    // found. Unions, recommendation and links are not worked out again here; that takes update().
    for (const candidate of this.candidates) candidate.heroData = HeroData.getHeroById(candidate.heroData.id) ?? candidate.heroData;
    for (const list of this.m_mapHeroData.values()) this.onSortHero(list);
    this.updateHeroArray();
    this.updateTeam();
  }

  /**
   * Undoes what an opening has set up: the handlers from listen, running number tweens, figures
   * and the board. Handlers from the constructor stay, since the same window can be displayed
   * again.
   */
  override onHide(): void {
    super.onHide();
    stage.offAllCaller(this);
    this.m_comBase.getChild('com_team').offAll(this);
    GameEventManager.offAllCaller(this);
    this.stopRolling();
    for (const place of this.places) for (const shown of [place.hero, place.troop]) dropFigure(shown);
    this.clearBoard();
  }

  /** Everything as it is before a team stands on the board. */
  private updateUI(): void {
    const view = this.m_comBase;
    const { strBanTip, strBan, nCombatBtnLangId, nEnemyPower } = this.m_param;
    view.setPage('status', strBanTip ? 1 : 0);
    view.getChild('text_forbidden').text = strBanTip;
    view.setPage('c_team', this.type === BattleType.COMBAT_TYPE_GROUPS ? 1 : 0);
    view.setPage('c_enemy', nEnemyPower > 0 ? 1 : 0);
    view.getChild('text_enemy').text = ComFunConfig.frameValue2(nEnemyPower);
    view.getChild('list_title').selectedIndex = this.m_nListJobIdx;
    view.getChild('list_county').selectedIndex = this.m_nListCountIdx;
    view.getChild('btn_rebirth').visible = this.type === BattleType.COMBAT_TYPE_OFFICER && ManageBasis.CityData.CityOfficerDeadHero.length > 0;
    view.getChild('btn_lineup').visible = this.type !== BattleType.COMBAT_TYPE_ZSXY_ZS && !strBan;
    // Groups alone can be sorted by more than strength.
    view.getChild('com_team_item').visible = this.type === BattleType.COMBAT_TYPE_GROUPS;
    // Groups have their own caption; for other types a missing or zero nCombatBtnLangId falls back
    // to FIGHT.
    view.getChild('btn_ok').getChild('title').text = TemplateReader.getLanguageById(this.type === BattleType.COMBAT_TYPE_GROUPS ? CONFIRM : nCombatBtnLangId || FIGHT);
    // Makes the first power of this opening appear directly instead of rolling on from the last
    // opening's number.
    this.shownPower = -1;
    this.clearBoard();
    for (const place of this.places) {
      place.ground.setPage('c_state', 0);
      dropFigure(place.hero);
      dropFigure(place.troop);
    }
  }

  // Showing the team

  update(): void {
    // The order counts. updateTeam reads the recommendation for its button animations and works
    // out who has joined, and updateLink then uses up that list of newcomers.
    this.updateHeroArray();
    this.updateUnion();
    this.updateRecommendTeam();
    this.updateTeam();
    this.updateLink();
  }

  private updateHeroArray(): void {
    const country = this.m_nListCountIdx;
    // A job for which there is no hero has no list in the map; the fallback then shows an empty
    // list and page 1 of c_own.
    const list = this.m_mapHeroData.get(this.m_nListJobIdx) ?? [];
    this.m_aryHero = country ? list.filter(({ heroData }) => Number(heroData.country) === country) : list;
    this.m_comBase.getChild('list_hero').numItems = this.m_aryHero.length;
    this.m_comBase.setPage('c_own', this.m_aryHero.length ? 0 : 1);
  }

  private updateTeam(): void {
    this.places.forEach((place, i) => this.showPlace(place, this.board[i], i >= BACK_ROW ? 1 : 0));
    const heroes = this.placed;
    const view = this.m_comBase;
    const size = view.findChild('text_player_vale');
    if (size) {
      // Both limits belong to the range: with 3 to 5 heroes allowed, teams of 3 and 5 still get
      // the colour for a fitting number.
      const fits = heroes.length >= this.m_nMinHeroValue && heroes.length <= this.m_nMaxHeroValue;
      size.text = TemplateReader.getLanguageById(HEROES_OF, [fits ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor, heroes.length, this.m_nMaxHeroValue]);
    }
    this.showPower(this.teamPower);
    this.showFood();
    const board = this.board.map((hero) => hero?.id ?? 0);
    // Has to run before the next line overwrites m_strHeroID, which still describes the former
    // board.
    if (this.m_strHeroID) this.flashCountries(board);
    this.m_strHeroID = board.join(':');
    // True while a recommended hero is missing from the board, up to level 45. The auto button is
    // then animated; otherwise the save button is, provided that a hero is placed, so the two are
    // not animated together.
    const stronger = this.m_aryRecommendTeam.some((id) => !board.includes(id)) && ManageBasis.CharData.lv <= 45;
    view.getChild('btn_auto').setPage('c_ani', stronger ? 1 : 0);
    view.getChild('btn_ok').setPage('c_ani', stronger || !heroes.length ? 0 : 1);
  }

  private get teamPower(): number {
    // The extra power counts only when the heroes bring some of their own, so an empty board shows
    // 0. Strengths of 300 and 200 with an extra of 50 make 550.
    const power = this.placed.reduce((sum, hero) => sum + hero.strength, 0);
    return power > 0 ? power + HeroData.getOtherPower() : 0;
  }

  private showPlace(place: Place, hero: HeroDataClass | null, row: number): void {
    place.com.visible = !!hero;
    // Done before the check for a hero, so that com goes home after any drag, even if its place is
    // now empty. A redraw in the middle of a drag also sends it home until the next move.
    place.com.setXY(place.homeX, place.homeY);
    if (!hero) {
      dropFigure(place.hero);
      dropFigure(place.troop);
      return;
    }
    place.com.grayed = this.type === BattleType.COMBAT_TYPE_OFFICER && ManageBasis.CityData.CityOfficer_ISDEAD(hero.id);
    place.com.setPage('cState', hero.itArmy ? 2 : 1);
    place.com.getChild('text_name').text = `${hero.name} ${hero.lv}`;
    // Without troops itArmy is falsy, and showFigure then removes the old troop figure and adds
    // none.
    showFigure(place.troop, hero.itArmy, place.com.getChild('g_army_ani'), TROOP_SCALE[row]);
    showFigure(place.hero, hero.id, place.com.getChild('g_hero_ani'), HERO_SCALE[row]);
  }

  private showPower(power: number): void {
    const shown = this.m_comBase.getChild('com_power');
    // An unchanged power leaves a running tween alone. Otherwise the old tweens are cleared first,
    // so that two of them do not drive the same number.
    if (power === this.shownPower) return;
    this.stopRolling();
    if (this.shownPower < 0) {
      shown.getChild('text_power').text = ComFunConfig.frameValue2(power);
      shown.setPage('c_showadd', 0);
    } else {
      this.rolling = ManageBasis.TweenEffect.playNum(this.shownPower, power, shown as unknown as UiObject);
    }
    this.shownPower = power;
  }

  private stopRolling(): void {
    for (const number of this.rolling) Tween.clearAll(number);
    this.rolling = [];
  }

  private get food(): number {
    return HeroData.getCombatNeedFood(this.placed.length, this.type);
  }

  private showFood(): void {
    const need = this.food;
    const owned = ManageBasis.CharData.armyFood;
    this.m_comBase.getChild('com_cost_food').getChild('title').text = ComFunConfig.frameAbridgeColorCurrAndNeed(owned, need);
    // Owning exactly what is needed is enough: 100 of 100 hides the button.
    this.m_comBase.getChild('btn_buy').visible = need > owned;
    this.m_comBase.setPage('foodstatus', need ? 1 : 0);
  }

  /** The countries of the heroes who have just joined light up under all of their people. */
  private flashCountries(board: readonly number[]): void {
    const before = this.m_strHeroID.split(':').map(Number);
    // Compares ids without regard to place, so a hero who merely moved is not new: from 5:0:7 to
    // 7:0:5 nobody joins, from 5:0:7 to 5:9:7 hero 9 does.
    this.joined = board.filter((id) => id && !before.includes(id));
    const joined = this.joined.map((id) => Number(HeroData.getHeroById(id)?.country));
    this.places.forEach((place, i) => {
      const country = Number(this.board[i]?.country);
      if (!joined.includes(country)) return;
      place.ground.setPage('c_tab', country);
      const light = place.ground.getChild('lod_ani');
      light.url = 'ui://HeroTeam/ani_light';
      // The effect runs once; its end callback unloads it and takes the country's colour off the
      // ground again.
      light.clip?.setPlaySettings(0, -1, 1, -1, Callback.of(null, () => {
        light.url = '';
        place.ground.setPage('c_tab', 0);
      }));
    });
  }

  /**
   * Groups the placed heroes by heroActUnion. While the union function is closed the map stays
   * empty, and so does the list.
   */
  private updateUnion(): void {
    const list = this.m_comBase.getChild('lst_union');
    const unions = new Map<number, number[]>();
    if (ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.HERO_UNION)) {
      for (const hero of this.placed) unions.set(hero.heroActUnion, [...(unions.get(hero.heroActUnion) ?? []), hero.id]);
    }
    // A union shows from two heroes on, in ascending order of its number: heroes of unions 3, 1
    // and 3 leave only union 3, with a count of 2.
    const shown = [...unions].filter(([, heroes]) => heroes.length > 1).sort(([a], [b]) => a - b);
    list.itemRenderer = (index, item) => {
      const [type, aryHeroID] = shown[index];
      item.setPage('c_type', type);
      item.getChild('title').text = String(aryHeroID.length);
      // An item may have been drawn before; without this its earlier click handler would remain
      // beside the new one.
      item.offAll(this);
      item.onClick(this, () => openPanel(PanelManageIdx.HERO_TEAM_UNION_INFO, { aryHeroID }));
    };
    list.numItems = shown.length;
  }

  /**
   * Works out the links of the whole board, counts the active ones by the country of heroA and
   * announces those that involve a hero who has just joined.
   */
  private updateLink(): void {
    this.links = BattleViewLogic.getFallBuffList(this.board.map((heroData) => ({ heroData })));
    const active = this.links.filter(isActive);
    const countries = new Map<number, number>();
    for (const { heroA } of active) countries.set(Number(heroA.country), (countries.get(Number(heroA.country)) ?? 0) + 1);
    // The former counts are set aside before they are replaced, because the short tip shows the
    // difference between the two.
    const before = this.linksOf;
    this.linksOf = countries;
    // Takes the newcomers over and empties the field in one step, so the same heroes are not
    // announced a second time.
    const joined = this.joined.splice(0);
    const gained = active.filter(({ heroA, heroB }) => joined.includes(heroA.id) || joined.includes(heroB.id));
    const brief = GameLocalStorage.getItem(BRIEF_TIPS) === '1' || (SysGameConfig.GUIDE_ONGOING && SysGameConfig.GUIDE_CURSTEPID > LAST_STEP_WITH_LINKS);
    const showCount = () => this.showLinkCount(active.length);
    if (!gained.length) showCount();
    else if (brief) {
      // Keeps only countries whose count has risen and shows the rise: going from 1 link to 3
      // floats a 2.
      this.floatLinks([...countries].filter(([country, count]) => count > (before.get(country) ?? 0)).map(([country, count]) => [country, count - (before.get(country) ?? 0)]));
      showCount();
    } else openPanel(PanelManageIdx.HERO_TEAM_LINK_EFFECT, { aryHero: gained, cHandler: Callback.of(null, showCount) });
  }

  private showLinkCount(count: number): void {
    const button = this.m_comBase.getChild('btn_assist');
    // The former count is read back from the label, and text that is no number counts as 0. An
    // equal count plays no transition.
    const before = Number(button.getChild('text_num').text) || 0;
    button.getChild('text_num').text = String(count);
    if (count !== before) button.playTransition(count > before ? 'ani_up' : 'ani_down');
  }

  /** In short: how many links each country has gained. */
  private floatLinks(gained: readonly (readonly [country: number, count: number])[]): void {
    const tip = this.m_comBase.getChild('Com_FloatText');
    tip.visible = gained.length > 0;
    if (!gained.length) return;
    const list = tip.getChild('list_ShowFloat');
    list.itemRenderer = (index, line) => {
      const [country, count] = gained[index];
      (line as unknown as UiOf<'HeroTeam/HeroTeam/Com_FloatText/list_ShowFloat'>).getChild('title').text = TemplateReader.getLanguageById2(GAINED_LINKS, HeroData.getCountry(country).text, count);
    };
    list.numItems = gained.length;
    tip.playTransition('ani_tips');
  }

  // The list of heroes

  private onRenderHeroItem(index: number, cell: Cell): void {
    const candidate = this.m_aryHero[index];
    const { heroData: hero } = candidate;
    ComHero.create({ com: cell as unknown as UiComponent, heroData: hero, isShowArmy: 0 });
    const button = cell as unknown as UiButton;
    button.selected = this.placeOf(hero.id) >= 0;
    const union = hero.heroActUnion > 0 && ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.HERO_UNION);
    cell.setPage('c_union', union ? 1 : 0);
    cell.getChild('com_union').setPage('c_type', hero.heroActUnion);
    cell.getChild('text_dead_tip').visible = false;
    const { page, text, touchable } = this.stateOf(candidate);
    cell.setPage('status', page);
    cell.getChild('text_teamid').text = text;
    cell.touchable = touchable;
    // A negative nHeroHpPer leaves the health bar alone; stateOf likewise gives such a hero page 0
    // instead of the page with health.
    if (candidate.nHeroHpPer >= 0) {
      cell.getChild('com_hp').max = 100;
      cell.getChild('com_hp').value = candidate.nHeroHpPer;
    }
    // The cell may have shown another hero before, whose handler would still fire with the wrong
    // candidate.
    cell.offAll(this);
    cell.onClick(this, this.onClickHeroItem, [candidate, button]);
  }

  /** Why a hero cannot join, and what is written over him. */
  private stateOf(candidate: HeroTeam_Hero): { page: number; text: string; touchable: boolean } {
    // The checks run in order and the first that fits decides, so a hero in another team shows
    // that even if he has also fallen. Touchable means only that the cell takes clicks, not that
    // the hero can join: a click on one who fell for this city opens the revival panel.
    const { heroData: hero, nForbiddenType, nHeroHpPer } = candidate;
    const other = this.otherTeam(hero);
    if (other) return { page: this.type === BattleType.COMBAT_TYPE_ZSXY_ZS ? 9 : 10, text: other.name, touchable: true };
    if (this.type === BattleType.COMBAT_TYPE_OFFICER && ManageBasis.CityData.CityOfficer_ISDEAD(hero.id)) return { page: 2, text: '', touchable: true };
    // Without a group, or where states do not matter, the hero goes on to the checks below.
    const group = this.isUseState() ? ManageBasis.PlayerGroupsData?.getGroups(hero.id) : null;
    if (group && group.nState !== HeroState.NORMAL) {
      const city = String(TemplateReader.getTemplateById(TemplateReader.CITY, group.getCityID())?.name ?? '');
      // States that have no entry in BUSY_PAGES share page 4 with heroes who are fighting.
      if (group.nState !== HeroState.CITY_WAR) return { page: BUSY_PAGES[group.nState] ?? 4, text: city, touchable: false };
      // A hero at war for this very city who is neither in combat nor dead passes both lines and
      // is judged further down like a free one.
      if (group.getCityID() !== this.m_param.nCityID || group.nStateSecond === HeroCityWarState.COMBAT) return { page: 4, text: city, touchable: false };
      if (group.nStateSecond === HeroCityWarState.DEAD) return { page: 2, text: city, touchable: true };
    }
    if (nForbiddenType === BARRED) return { page: 7, text: '', touchable: false };
    if (nForbiddenType === EXCLUDED) return { page: this.type === BattleType.COMBAT_TYPE_LEGION_TASK ? 12 : 9, text: '', touchable: false };
    if (nHeroHpPer === 0) return { page: 2, text: TemplateReader.getLanguageById(106019), touchable: this.isUseState() };
    return { page: nHeroHpPer > 0 ? 1 : 0, text: '', touchable: nForbiddenType === FREE };
  }

  private onClickHeroItem(candidate: HeroTeam_Hero, cell: UiButton): void {
    // A hero lent to another team does not count as fallen here, in keeping with the order in
    // stateOf.
    const fallen = this.isUseState() && !this.otherTeam(candidate.heroData) && this.hasFallen(candidate);
    if (fallen) this.onTeamRebirth();
    // When the board has not changed, the cell's selection is set back to what the board says.
    // After a change update() refreshes the list, so no correction is needed.
    if (fallen || !this.onClickHero(candidate)) cell.selected = this.placeOf(candidate.heroData.id) >= 0;
  }

  /** Puts a hero on the board or takes him off; false when nothing changed. */
  private onClickHero(candidate: HeroTeam_Hero): boolean {
    // Forbidden heroes, members of another team and heroes without health are turned down
    // silently; an unusable hero or a full board brings a prompt. Taking a hero off leaves his
    // place empty, and the others do not move up.
    const { id } = candidate.heroData;
    if (candidate.nForbiddenType > FREE || this.otherTeam(candidate.heroData)) return false;
    if (!this.isUsable(candidate)) {
      prompt(NOT_AVAILABLE);
      return false;
    }
    if (candidate.nHeroHpPer === 0) return false;
    const place = this.placeOf(id);
    if (place >= 0) this.board[place] = null;
    else if (!this.addToTeam(id)) {
      prompt(NO_ROOM);
      return false;
    }
    this.update();
    return true;
  }

  /** Whether the hero fell in the war for this city. */
  private hasFallen({ heroData }: HeroTeam_Hero): boolean {
    const group = ManageBasis.PlayerGroupsData?.getGroups(heroData.id);
    return group?.nState === HeroState.CITY_WAR && group.getCityID() === this.m_param.nCityID && group.nStateSecond === HeroCityWarState.DEAD;
  }

  /**
   * Position in the filtered list, -1 if nobody there has fallen. It is searched anew on each
   * reading and therefore follows the tabs.
   */
  private get fallen(): number {
    return this.m_aryHero.findIndex((candidate) => this.hasFallen(candidate));
  }

  private onScroll(): void {
    this.m_comBase.setPage('cTip', this.isUseState() && this.fallen >= 0 ? 1 : 0);
  }

  private scrollToFallen(): void {
    if (this.fallen >= 0) this.m_comBase.getChild('list_hero').scrollToView(this.fallen, true, true);
  }

  /** A line-up that the player has chosen from the recommended ones. */
  addHeroTeamToTeam(heroIds: readonly number[]): void {
    // The old team goes first, since a hero may belong to both teams and stand on a different
    // place in the new one.
    this.clearBoard();
    heroIds.forEach((id, place) => this.addToTeam(Number(id), place));
    this.update();
  }

  onClickAuto(): void {
    this.fillTeam();
    this.update();
    if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
  }

  // Dragging on the board

  private placeAt(x: number, y: number, except = -1): number {
    // Gives the index of the place whose ground lies under the stage point, or -1. Edges count as
    // inside, and the first match wins if grounds overlap. A drag passes its own place as except,
    // so only another place can be the target.
    return this.places.findIndex(({ ground }, i) => {
      if (i === except) return false;
      const at = ground.stageToLocal(x, y);
      return at.x >= 0 && at.y >= 0 && at.x <= ground.width && at.y <= ground.height;
    });
  }

  private onPress(info: PointerInfo): void {
    // The first press stays in charge until it is released; a further one in the meantime is
    // ignored.
    if (this.m_nPosIdx >= 0) return;
    const place = this.placeAt(info.stageX, info.stageY);
    if (place < 0 || !this.board[place]) return;
    this.m_nPosIdx = place;
    const { com } = this.places[place];
    // The last child is drawn on top, which keeps the dragged hero above the other places.
    com.parent?.setChildIndex(com, com.parent.numChildren - 1);
    // The offset is taken in the parent's coordinates because setXY uses them. Without it com
    // would jump to the pointer at the first move.
    const at = com.parent!.stageToLocal(info.stageX, info.stageY);
    this.press = { x: info.stageX, y: info.stageY, dx: at.x - com.x, dy: at.y - com.y, moved: false };
  }

  private onMove(info: PointerInfo): void {
    const { press } = this;
    // The distance is measured from the last position that counted, not from the first press.
    // Starting at x 100, a move to 104 is ignored, 105 moves com, and from there the next step
    // comes at 110.
    if (this.m_nPosIdx < 0 || (Math.abs(info.stageX - press.x) < DRAG_FROM && Math.abs(info.stageY - press.y) < DRAG_FROM)) return;
    Object.assign(press, { x: info.stageX, y: info.stageY, moved: true });
    const { com } = this.places[this.m_nPosIdx];
    const at = com.parent!.stageToLocal(press.x, press.y);
    com.setXY(at.x - press.dx, at.y - press.dy);
    const over = this.placeAt(press.x, press.y, this.m_nPosIdx);
    // Page 2 marks the place that the hero comes from, page 1 the one he would land on.
    this.places.forEach(({ ground }, i) => ground.setPage('c_state', i === this.m_nPosIdx ? 2 : i === over ? 1 : 0));
  }

  private onRelease(): void {
    const from = this.m_nPosIdx;
    if (from < 0) return;
    // Uses the last position that counted, so the target is the place that onMove highlighted.
    const to = this.placeAt(this.press.x, this.press.y, from);
    // A press without movement is a click and takes the hero off. A drag onto another place swaps
    // the two entries, which also works with an empty one: the null goes back to where the hero
    // came from. A drop outside changes nothing.
    if (!this.press.moved) this.board[from] = null;
    else if (to >= 0) [this.board[from], this.board[to]] = [this.board[to], this.board[from]];
    for (const { ground } of this.places) ground.setPage('c_state', 0);
    this.m_nPosIdx = -1;
    this.update();
  }

  // Saving

  onClickSave(): void {
    // This type skips the checks and the sending, and completes at once.
    if (this.type === BattleType.COMBAT_TYPE_LEGION_TASK) {
      this.eventHeroTeamUpdate(this.type);
      return;
    }
    const ids = this.board.map((hero) => hero?.id ?? 0);
    // During the tutorial mayFight is not called at all. Two of its actions do not report the step
    // as done.
    if (SysGameConfig.GUIDE_ONGOING) {
      if (!['fakeEmbattle', 'NoSave'].includes(SysGameConfig.GUIDE_ACTION)) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
    } else if (!this.mayFight(ids)) return;
    if (this.type === BattleType.COMBAT_TYPE_ZX && !this.m_saveParam.isJumpPower) {
      // Finds the hero of the lowest level, the first one on a tie, for the camp panel that the
      // question can open.
      const weakest = this.placed.reduce<HeroDataClass | null>((low, hero) => (!low || hero.lv < low.lv ? hero : low), null);
      // Carries on by running the whole save again, including mayFight; the flag set first keeps
      // this question from coming up once more in the same opening.
      const goOn = Callback.of(this, () => {
        this.m_saveParam.isJumpPower = true;
        this.onClickSave();
      });
      // True means that the question is now open, so this save ends and goOn may start another.
      if (HeroTeam.isShowPowerMB(this.teamPower, this.m_param.nEnemyPower, weakest?.id ?? 0, this.panelID, goOn)) return;
    }
    if (this.food && this.type !== BattleType.COMBAT_TYPE_LS && this.type !== BattleType.COMBAT_TYPE_JJCDEF) this.floatFood();
    this.onComplete(ids);
  }

  /** All that keeps a team from fighting, or that the player should know before. */
  private mayFight(ids: readonly number[]): boolean {
    // Shows the reason and returns false, so that a check can end in a single return. Only the
    // empty team is refused without a sound.
    const refuse = (text: number | string, ...values: unknown[]) => {
      prompt(text, ...values);
      if (text !== NOBODY) QF_SoundManager.playOtherSound(REFUSED_SOUND);
      return false;
    };
    const count = this.placed.length;
    // The order decides what the player hears first: the number of heroes, then food, then bans.
    // The questions in warn come last, for a team that has passed the rest.
    if (count < this.m_nMinHeroValue) return count ? refuse(WRONG_NUMBER, count, this.m_nMinHeroValue) : refuse(NOBODY);
    if (count > this.m_nMaxHeroValue) return refuse(WRONG_NUMBER, count, this.m_nMaxHeroValue);
    if (ManageBasis.CharData.armyFood < this.food) {
      this.showFoodSources(this.food);
      QF_SoundManager.playOtherSound(REFUSED_SOUND);
      return false;
    }
    if (this.m_banLogic && !this.m_banLogic.checkTeam(ids, this.m_mapHeroPotential)) return refuse(this.m_param.strBanTip || AGAINST_RULES);
    // An open question counts as not ready yet, because warn returns true when it has asked.
    return !this.warn(count);
  }

  /**
   * Asks one question at most and stops there; true means that it has asked.
   */
  private warn(count: number): boolean {
    const inCampaign = this.type === BattleType.COMBAT_TYPE_ZX;
    // Only the existence of such a hero matters below. The filter makes a new array, so sorting
    // does not disturb the team.
    const alone = this.placed.filter((hero) => !hero.heroState && !hero.itArmy).sort((a, b) => b.strength - a.strength)[0];
    if (!this.m_saveParam.isJumpBindArmy && alone && (inCampaign || this.type === BattleType.COMBAT_TYPE_FB_YXSL) && HeroTeam.hasFreeTroops()) {
      // Confirming opens the camp panel and ends this save. Declining sets the flag and saves
      // again, which then gets past this question.
      this.ask(1, NO_TROOPS_LED, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { getHeroArray: this.placed.map((hero) => hero.id), isShowBindArmyAni: true }), () => {
        this.m_saveParam.isJumpBindArmy = true;
        this.onClickSave();
      });
      return true;
    }
    const best = this.m_aryRecommendTeam;
    // Asks low-level players to fill up when there is both room and a larger recommendation: 3
    // placed, 5 allowed and 4 recommended brings the question. No handler is passed, so neither
    // answer continues the save.
    if (ManageBasis.CharData.lv < 20 && (inCampaign || this.type === BattleType.COMBAT_TYPE_YXZ) && count < this.m_nMaxHeroValue && count < best.length) {
      this.ask(2, MORE_FIT_IN);
      return true;
    }
    const possible = best.reduce((sum, id) => sum + (HeroData.getHeroById(id)?.strength ?? 0), 0);
    // Nothing is asked outside the campaign, beyond the last guided city, or when the team is at
    // least as strong as the recommended one. Missing map data counts as city 0 and so does not
    // suppress the question.
    if (!inCampaign || Number(ManageBasis.classes.WorldMapData?.getMaxCityId() ?? 0) > LAST_GUIDED_CITY || this.teamPower >= possible) return false;
    this.ask(2, STRONGER_TEAM);
    return true;
  }

  /** Whether a troop type waits for a hero. */
  private static hasFreeTroops(): boolean {
    // Without camp data there are no free troops, and the question in warn is left out.
    return !!ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.HOME_CAMP) && !!ManageBasis.classes.CampData?.inst.getArmyData().some((troop) => !troop.ithero);
  }

  private ask(state: number, content: number, ok: () => void = () => {}, cancel: () => void = () => {}): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state, content: TemplateReader.getLanguageById(content), PanelId: this.panelID, okHandler: Callback.of(null, ok), cancelHandler: Callback.of(null, cancel),
    });
  }

  private showFoodSources(demandNum: number): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_FOOD, demandNum: demandNum || this.food });
  }

  private floatFood(): void {
    const label = new CommonLabelControllerParam();
    const at = this.m_comBase.getChild('foodstuff').localToStage();
    Object.assign(label, { strConName: 'com_iconlabel', strTxName: 'up', x: at.x, y: at.y });
    Object.assign(label, { param: { itemURL: ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD), itemValue: `-${this.food}` } });
    CommonLabelController.addController(label);
  }

  /** Warns of an enemy who is much stronger; true when it asks. */
  static isShowPowerMB(power: number, enemyPower: number, weakest = 0, panelId = 0, goOn: Callback | null = null): boolean {
    const popupID = MessageBoxID.HERO_TEAM_POWER;
    const level = ManageBasis.CharData.lv;
    // The question is limited to levels 13 to 40, both included, and is left out once the player
    // has hidden this popup.
    if (MessageBox.IsPopupHide(popupID) || SysGameConfig.GUIDE_ONGOING || level < 13 || level > 40) return false;
    // The first test also catches an enemy power that is undefined. With an enemy of 1000 and a
    // share of 0.8, a team of 800 passes while 799 brings the question.
    if (!(enemyPower > 0) || power >= enemyPower * Number(TemplateReader.getGameConfig(WEAK_SHARE))) return false;
    // Confirming leads to the camp with the weakest hero selected; it is the cancel button that
    // carries goOn and lets the fight proceed.
    return openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: 0, popupID, noLongerType: 1, PanelId: panelId, content: TemplateReader.getLanguageById(MUCH_WEAKER),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: weakest })), cancelHandler: goOn,
    });
  }

  onComplete(ids: readonly number[]): void {
    // Without a formation row, or for types that keep their own teams, the callback runs at once.
    // In other cases this method only sends the team, and HERO_TEAM_UPDATE later leads to
    // eventHeroTeamUpdate.
    if (!this.m_temFormation || KEEP_OWN_TEAMS.includes(this.type)) {
      this.eventHeroTeamUpdate(this.type);
      return;
    }
    // Position in the string is the place on the board, so an empty place must be written as -1:
    // hero, nothing, hero becomes uid,-1,uid.
    const strHeroList = ids.map((id) => (id ? HeroData.HeroIdToUId(id) : -1)).join(',');
    const officer = this.type === BattleType.COMBAT_TYPE_OFFICER;
    // Officer teams get one id for each group: a type of 210 with group 3 would give 210004. Other
    // types are saved under the type itself.
    HeroTeamLogic.sendSaveHeroTeam({ formationID: officer ? 1000 * this.type + Number(this.m_param.nGroupUID) + 1 : this.type, strHeroList });
    // While the second formation has no hero yet, it receives the same team. One that is already
    // set up is left alone.
    if (this.type === BattleType.COMBAT_TYPE_JJC && !HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_JJCDEF).some(Boolean)) {
      HeroTeamLogic.sendSaveHeroTeam({ formationID: BattleType.COMBAT_TYPE_JJCDEF, strHeroList });
    }
  }

  /** The team is accepted: whoever asked for it gets it. */
  eventHeroTeamUpdate(key: number): void {
    // Updates for other formations reach this handler too and must not complete this window.
    if (key !== this.type && !(key >= OFFICER_KEYS[0] && key <= OFFICER_KEYS[1])) return;
    const { hCallback, isSaveAutoClose, nGroupUID } = this.m_param;
    // Taken before the window can close, since onHide clears the board.
    const uids = this.board.map((hero) => hero?.uid ?? -1);
    const name = this.m_comBase.getChild('text_name');
    // The name is filtered, cut to five characters and then trimmed; if nothing is left, a default
    // text takes its place.
    if (this.type === BattleType.COMBAT_TYPE_GROUPS) name.text = TemplateReader.filterDirtyWords(name.text).slice(0, 5).trim() || TemplateReader.getLanguageById(105291);
    hCallback?.runWith(uids, name.text, nGroupUID);
    if (isSaveAutoClose) this.closeInterface();
  }
}

function dropFigure(shown: { id: number; figure: Skeleton | null }): void {
  shown.figure?.destroy();
  shown.figure = null;
  // With the id back at 0, the next showFigure builds the figure again even for the same hero.
  shown.id = 0;
}

/** Puts the figure there, or waits for the event that tells of its file. */
function showFigure(shown: { id: number; figure: Skeleton | null }, id: number, at: UiObject, scale: number): void {
  // A figure that already shows this id is left alone, so redrawing does not restart its
  // animation.
  if (shown.id !== id) dropFigure(shown);
  if (!id || shown.figure) return;
  // Noted before the figure is known to exist. If creation gives null, the id stays, and the next
  // updateTeam comes through here and tries again.
  shown.id = id;
  shown.figure = SkeletonTemplet.inst.createSkeleton(id);
  if (!shown.figure) return;
  shown.figure.scale.set(scale);
  at.node.addChild(shown.figure);
  shown.figure.play(0, true);
}
