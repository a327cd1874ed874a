import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Tween } from '../../engine/Tween';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { InstanceZSXYLogic } from '../../pve/west/InstanceZSXYLogic';
import { TowerData } from '../../pve/tower/TowerData';
import { GUIDE_WEAK_TYPE } from '../../tasks/tutorial/GUIDE_WEAK_TYPE';
import { GuideWeak } from '../../tasks/tutorial/GuideWeak';
import { ComHero } from '../../ui/widgets/ComHero';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { TweenEffect } from '../../ui/framework/TweenEffect';
import { BanLogic } from './BanLogic';
import { FALLEN_PAGE, hasFallen, stateOf } from './candidateState';
import { CommonBattleTeamData } from './CommonBattleTeamData';
import { heroCandidates } from './heroCandidates';
import { HeroData } from '../heroes/HeroData';
import { HeroLogic } from '../heroes/HeroLogic';
import { unionInForce } from '../heroes/heroUnions';
import { FREE, HeroTeam_CityTeamData, type HeroTeam_Hero } from './HeroTeam_Hero';
import { HeroTeamLogic } from './HeroTeamLogic';
import type { HeroTeamParam } from './HeroTeamParam';
import type { HeroTeamRebirth_TeamData } from './HeroTeamRebirthData';
import { nameTabs } from '../../ui/widgets/nameTabs';
import { otherTeam } from './otherTeams';
import { TeamBoard } from './TeamBoard';
import * as availability from './availability';
import * as choice from './teamChoice';
import { battleOf, candidatesOf, emptyBoard, placedHeroes, placeOf, ALL_JOBS } from './teamDraft';
import { TeamLinks } from './TeamLinks';
import * as order from './teamOrder';
import { MIN_TEAM_HEROES, MAX_TEAM_HEROES, TEAM_PLACES } from '../../core/teamPlaces';
import { HeroDataClass } from '../heroes/HeroDataClass';
import { ANY_NUMBER } from './teamRules';
import * as saving from './teamSaving';
import { teamSums } from './teamSums';
import { foodOf, powerOf, showFoodSources } from './teamFood';
import { groupName } from './troopGroupName';
import { isShowPowerMB } from './teamChecks';

const { API } = Proto;
const FIGHT_TEXT = 105075;
const HELP_TEXT = 9900116;
const NO_ROOM_TEXT = 106021;
const NOT_AVAILABLE_TEXT = 106023;
const HEROES_OF_TEXT = 106129;
/** Levels of the player up to which hands point at buttons, and below which a cell explains the revival. */
const LAST_HINTED_LEVEL = 45;
const REVIVAL_HINT_BELOW_LEVEL = 50;
/** `type` of the request for the troop groups in city wars. */
const FOR_TEAM_WINDOW = 2;
const FULL_HEALTH = 100;
/** Page of the team's power that shows no gain or loss. */
const NO_DIFFERENCE = 0;
/** Events after which heroes or their troops may have changed. */
const HERO_CHANGES = [
  GameEventType.HERO_STATUS_UPDATE,
  GameEventType.HERO_LEVEL_UPDATA,
  GameEventType.CAMP_HERO_UPDATA,
  GameEventType.HERO_TEAM_REVIVE_HERO,
];
const HERO_REPLIES = [
  API.ProtoHero_HeroUpStarReq,
  API.ProtoHero_HeroUpRankReq,
  API.ProtoHero_HeroBindArmyReq,
  // This reply arrives after heroes from the fights for city offices (official posts in a city) were revived, or
  // revivals were bought.
  API.ProtoCityPos_CityPosCommonReq,
];

type Cell = UiOf<'HeroTeam/candidate'>;

/**
 * Window to set up a team: above, the six positions of the team; below, the heroes to choose from. `showTeam` opens
 * with the team that was used last. After each change of the team, `update` redraws both parts. `onClickSave` saves the
 * team.
 */
export class HeroTeam extends QF_Dialog<'HeroTeam/HeroTeam'> implements saving.TeamWindow {
  static readonly MAX_POS_VALUE = TEAM_PLACES;
  static readonly MAX_HERO_VALUE = MAX_TEAM_HEROES;
  static readonly MIN_HERO_VALUE = MIN_TEAM_HEROES;
  /** Value by which heroes are sorted: 0 power, 1 gathering speed, 2 load. */
  static FilterIdx = 0;

  m_param!: HeroTeamParam;
  m_banLogic: BanLogic | null = null;
  m_temFormation: RowOf<typeof TemplateReader.FORMATION> | undefined;
  m_nMinHeroValue = 1;
  m_nMaxHeroValue = 5;
  m_mapHeroData = new Map<number, HeroTeam_Hero[]>();
  m_mapHeroPotential = new Map<number, number>();
  /** Country tab that the player has chosen, 0 for all countries. */
  m_nListCountIdx = 0;
  m_aryRecommendTeam: number[] = [];
  readonly m_saveParam = new saving.HeroTeam_SaveParam();
  readonly board = emptyBoard();
  private readonly figures: TeamBoard;
  private readonly links = new TeamLinks(this.view);
  /** The heroes in the list, after the player's choice of job and country. */
  private m_aryHero: HeroTeam_Hero[] = [];
  /** Job tab that the player has chosen, 0 for all jobs. */
  private m_nListJobIdx = 0;
  /** Template ids of the team as last shown, "id:id:…" with 0 for empty positions. Empty before the first time. */
  private m_strHeroID = '';
  /** Ids of the heroes who joined in the last change of the team. */
  private m_mapAddHeroID: number[] = [];
  /** Whether the window is fully displayed. Until then, the team is shown without effects. */
  private m_isDisplaySuccess = false;
  /** Id of the first fallen hero in the list. Only his cell explains that a tap revives him. */
  private m_nDieHeroID = 0;
  /** -1 before the first time. */
  private shownPower = -1;
  /** Numbers that still count up or down to the team's new power. */
  private rollingNumbers: { value: number }[] = [];

  constructor() {
    super('HeroTeam/HeroTeam');
    const { view } = this;

    this.figures = new TeamBoard(view.getChild('com_team'), {
      isTaken: (place) => !!this.board[place],
      swap: (from, to) => {
        if (to >= 0) [this.board[from], this.board[to]] = [this.board[to], this.board[from]];
        this.update();
      },
      tap: (place) => {
        this.board[place] = null;
        this.update();
      },
    });

    const list = view.getChild('list_hero');
    list.setVirtual();
    list.setRenderer(this, this.onRenderHeroItem);
    list.scrollPane?.on('scroll', this, this.showButtonToFallen);
    this.makeTabs();

    view.getChild('btn_auto').onClick(this, this.onClickAuto);
    view.getChild('btn_ok').onClick(this, this.onClickSave);
    view.getChild('btn_lineup').onClick(this, () => openPanel(PanelManageIdx.HERO_TEAM_LINE_UP));
    view.getChild('com_team_item').onClick(this, this.openFilter);
    view.getChild('btn_jump').onClick(this, () => openPanel(PanelManageIdx.PUB_DLG));
    view.getChild('btn_buy').onClick(this, () => showFoodSources(this));
    view.getChild('btn_tip').onClick(this, this.scrollToFallen);
    view.getChild('btn_rebirth').onClick(this, () => openPanel(PanelManageIdx.COMMON_BATTLE_REVIVE));
    view.getChild('n93').onClick(this, () => view.getChild('text_name').focus());
    view.getChild('add').onClick(this, () => view.setPage('c_tips', false));
    view.getChild('btn_army_tips').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_army_tips')));
    view.getChild('btn_auto').getChild('title').text = TemplateReader.getLanguageById(Text.AUTO);
    view.getChild('com_cost_food').getChild('icon').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD);
  }

  /** Lets the player filter the list of heroes by job and by country. */
  private makeTabs(): void {
    const { HERO_JOB_END: jobs, HERO_COUNTRY_END: countries } = GameDataConfig;
    const jobTabs = this.view.getChild('list_title');
    const countryTabs = this.view.getChild('list_county');
    const allText = TemplateReader.getLanguageById(Text.ALL);
    nameTabs(jobTabs, allText, jobs, (job) => HeroData.getJobName(job));
    nameTabs(countryTabs, allText, countries, (country) => HeroData.getCountry(country).text);
    const filterHeroes = () => {
      this.m_nListJobIdx = jobTabs.selectedIndex;
      this.m_nListCountIdx = countryTabs.selectedIndex;
      this.update();
      this.view.getChild('list_hero').scrollToView(0);
    };
    jobTabs.on('clickitem', this, filterHeroes);
    countryTabs.on('clickitem', this, filterHeroes);
  }

  // Opening and closing

  /**
   * Shows the team for the battle type in `record`. With `isOnlyTeamRebirth`, the player only wants to revive troop
   * groups: the window stays invisible, and the window for revivals opens as soon as the groups are known.
   */
  override onDisplay(record: HeroTeamParam): boolean {
    super.onDisplay(record);
    this.m_param = record;
    // Forgets the previous team.
    this.m_saveParam.init();
    this.m_isDisplaySuccess = false;
    this.links.clear();
    this.m_strHeroID = '';
    this.m_mapAddHeroID = [];
    this.m_nListJobIdx = this.m_nListCountIdx = 0;
    HeroTeam.FilterIdx = 0;

    // Which heroes the battle allows, and how many.
    this.m_temFormation = TemplateReader.getTemplateById(TemplateReader.FORMATION, this.type);
    this.m_banLogic = record.strBan ? new BanLogic(record.strBan) : null;
    const { min, max } = this.parseHeroNum(this.type);
    this.m_nMinHeroValue = min;
    this.m_nMaxHeroValue = max;

    record.aryHero ??= heroCandidates(record.strBan);
    this.sortCandidates(record.aryHero);
    const dispatchedGroups = API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq;
    GameEventManager.onMsg(dispatchedGroups, this, this.eventCityWarGetPlayerDispatchGroupResp);
    this.view.visible = !record.isOnlyTeamRebirth;
    if (record.isOnlyTeamRebirth) this.hideBg();
    else this.showTeam();
    // The reply says which troop groups fight for this city. Defeated groups can be revived.
    ManageBasis.classes.CityWarLogic.getPlayerDispatchGroup(FOR_TEAM_WINDOW);
    return true;
  }

  /** Shows the team that the player used last for this battle type, and the heroes to choose from. */
  private showTeam(): void {
    this.updateUI();
    this.startingTeam().forEach((id, place) => id && this.addToTeam(Number(id), place));
    const { view } = this;
    view.getChild('com_team_item').selected = false;
    this.update();
    this.showButtonToFallen();
    view.getChild('list_hero').scrollToView(0);
    // Rewards may still be flying to a button: its picture lies above all windows.
    TweenEffect.clearTweenEffect();
    guideDone();
    this.listen();

    // A hero can belong to only one troop group.
    const usableHeroes = candidatesOf(this).filter((candidate) => this.isUsable(candidate));
    const lacksHeroesForGroup =
      this.type === BattleType.COMBAT_TYPE_GROUPS && usableHeroes.length < this.m_nMinHeroValue;
    if (lacksHeroesForGroup) prompt(Text.NO_TEAM);
    // The button leads to the tavern, where the player can recruit heroes if he has too few for this battle.
    const isTavernOpen = !!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_PUB);
    const hasTooFewHeroes = this.m_aryRecommendTeam.length < this.m_nMinHeroValue;
    view.getChild('btn_jump').visible = isTavernOpen && hasTooFewHeroes && HeroLogic.getNoTownedHero().length > 0;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.m_isDisplaySuccess = true;
  }

  /** Lists the heroes who can be chosen, by job. */
  private sortCandidates(heroes: readonly HeroTeam_Hero[]): void {
    const allJobs: HeroTeam_Hero[] = [];
    this.m_mapHeroData = new Map([[ALL_JOBS, allJobs]]);
    const nMaxRebirthValue = this.revivalLimit();
    for (const candidate of heroes) {
      const temHero = TemplateReader.getTemplateById(TemplateReader.HERO, candidate.heroData.id);
      if (!temHero) continue;
      // The window for revivals needs the city and the limit.
      Object.assign(candidate, { temHero, nCityID: this.m_param.nCityID, nMaxRebirthValue });
      const heroesOfJob = this.m_mapHeroData.get(temHero.job) ?? [];
      heroesOfJob.push(candidate);
      this.m_mapHeroData.set(temHero.job, heroesOfJob);
      allJobs.push(candidate);
    }
    for (const candidates of this.m_mapHeroData.values()) this.onSortHero(candidates);
  }

  /** How often a troop group can be revived in this battle type. The player's VIP level decides. */
  private revivalLimit(): number {
    const allowsRevival = Number(this.m_temFormation?.allowRebirth) === 1;
    if (!allowsRevival) return 0;
    return Number(TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.rebirthCount ?? 0);
  }

  /** Template ids of the heroes with whom the window opens, in the order of the team's six positions. */
  private startingTeam(): (number | string)[] {
    // `nGroupUID` is the uid of a troop group. In other battle types it is the index of the team.
    const { nGroupUID: team } = this.m_param;
    switch (this.type) {
      case BattleType.COMBAT_TYPE_GROUPS: {
        const isExistingGroup = team > 0;
        if (!isExistingGroup) return this.defaultTeam();
        return idsOfUids(ManageBasis.PlayerGroupsData?.getGroupsByUID(team)?.aryHeroUID);
      }
      case BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY:
      case BattleType.COMBAT_TYPE_OFFICER:
        return idsOfUids(CommonBattleTeamData.inst.tem_MapHero[team]?.heros);
      case BattleType.COMBAT_TYPE_ZSXY_ZS:
        return InstanceZSXYLogic.data.teams[team]?.aryValidHeroID ?? [];
      case BattleType.COMBAT_TYPE_TOWER:
        return idsOfUids(TowerData.inst.selfTeam.find(({ index }) => index === team)?.heroStr.split(','));
      default:
        return this.defaultTeam();
    }
  }

  /** The team that the feature has requested, else the one that the player has saved for this battle type. */
  private defaultTeam(): (number | string)[] {
    const { strSpecifiedDefaultHero: requestedIds } = this.m_param;
    return requestedIds ? requestedIds.split(',') : HeroTeamLogic.getHeroTeam(this.type);
  }

  /** Reacts to drags, and to everything that can change the heroes or the saved team while the window is open. */
  private listen(): void {
    this.figures.listen();
    GameEventManager.on(GameEventType.HERO_TEAM_UPDATE, this, this.eventHeroTeamUpdate);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.updateTeam);
    GameEventManager.on(GameEventType.HERO_TEAM_FILTER_UPDATE, this, this.eventHeroTeamFilterUpdate);
    for (const type of HERO_CHANGES) GameEventManager.on(type, this, this.eventHeroStatusUpdate);
    for (const reply of HERO_REPLIES) GameEventManager.onMsg(reply, this, this.eventHeroStatusUpdate);
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, this, this.eventPanelHide);
    // The window stays open until the server has received the troop group.
    if (this.type === BattleType.COMBAT_TYPE_GROUPS) saving.closeWhenGroupArrives(this);
  }

  protected override belongingsChanged(): void {
    this.eventHeroStatusUpdate();
  }

  /** Updates the heroes when another full-screen window closes, because they may have changed there. */
  private eventPanelHide(panel: { isFullScreen?: boolean }): void {
    if (panel.isFullScreen && panel !== this) this.eventHeroStatusUpdate();
  }

  /** Opens the small window in which the player chooses by which value the heroes are sorted. */
  private openFilter(): void {
    const button = this.view.getChild('com_team_item');
    button.selected = true;
    const { x, y } = button.localToStage();
    openPanel(PanelManageIdx.HERO_TEAM_FILTER, { param: `${x},${y}` });
  }

  /** `index` is the chosen value to sort by. When the filter closes, it sends -1. */
  private eventHeroTeamFilterUpdate(index: number): void {
    if (index < 0) {
      this.view.getChild('com_team_item').selected = false;
      return;
    }
    HeroTeam.FilterIdx = index;
    this.eventHeroStatusUpdate();
  }

  /**
   * Stores the troop groups that fight for this city, because heroes are revived by whole groups. If the window was
   * only opened to revive groups, opens the window for that instead.
   */
  private eventCityWarGetPlayerDispatchGroupResp(reply: Reply<'ProtoCityWar_CityWarGetPlayerDispatchGroupReq'>): void {
    for (const group of reply.groups) if (group.cityId === this.m_param.nCityID) this.storeGroup(group);
    this.eventHeroStatusUpdate();
    if (!this.m_param.isOnlyTeamRebirth) return;
    this.onTeamRebirth();
    this.closeInterface();
  }

  /** Stores for each hero of a troop group that he belongs to it. `heroStr`: "id_…|id_…". */
  private storeGroup({ groupUid, heroStr }: { groupUid: number; heroStr: string }): void {
    const teamData = new HeroTeam_CityTeamData();
    teamData.nTeamID = groupUid;
    teamData.aryHeroID = splitList(heroStr, '|').map((hero) => Number(hero.split('_')[0]));
    for (const candidate of candidatesOf(this))
      if (teamData.aryHeroID.includes(candidate.heroData.id)) candidate.teamData = teamData;
  }

  /** Opens the window in which the player revives his defeated troop groups. */
  private onTeamRebirth(): void {
    const defeatedTeams = new Map<number, HeroTeamRebirth_TeamData>();
    // Each team is listed once, although several of its heroes are in the list.
    for (const candidate of this.m_aryHero) {
      if (!hasFallen(this, candidate)) continue;
      const { teamData, nCityID, nRebirthValue, nMaxRebirthValue } = candidate;
      const { nTeamID, aryHeroID } = teamData;
      defeatedTeams.set(nTeamID, { nTeamID, aryHeroID, nCityID, nRebirthValue, nMaxRebirthValue });
    }
    openPanel(PanelManageIdx.HERO_TEAM_REBIRTH_WND, { aryTeam: [...defeatedTeams.values()] });
  }

  /** Adds heroes who were recruited while the window was open. */
  private addNewcomers(): void {
    const candidates = candidatesOf(this);
    const isListed = ({ heroData: hero }: HeroTeam_Hero) => candidates.some(({ heroData }) => heroData.id === hero.id);
    const newcomers = heroCandidates(this.m_param.strBan).filter((hero) => !isListed(hero));
    if (!newcomers.length) return;
    const isHealthTracked = candidates.some(({ nHeroHpPer }) => nHeroHpPer >= 0);
    if (isHealthTracked) for (const newcomer of newcomers) newcomer.nHeroHpPer = FULL_HEALTH;
    this.sortCandidates([...candidates, ...newcomers]);
  }

  /** Shows the heroes and the team again after heroes, their troops or their groups may have changed. */
  private eventHeroStatusUpdate(): void {
    for (const candidate of candidatesOf(this))
      candidate.heroData = HeroData.getHeroById(candidate.heroData.id) ?? candidate.heroData;
    this.addNewcomers();
    for (const list of this.m_mapHeroData.values()) this.onSortHero(list);
    this.update();
  }

  /** Shows the button that revives heroes who were defeated in the fights for city offices. */
  private showRebirth(): void {
    this.view.getChild('btn_rebirth').visible =
      this.type === BattleType.COMBAT_TYPE_OFFICER && ManageBasis.CityData.CityOfficerDeadHero.length > 0;
  }

  override onHide(): void {
    super.onHide();
    this.figures.clear();
    this.board.fill(null);
    this.stopRolling();
    this.links.clear();
    GuideWeak.inst.removeWeakGuid(GUIDE_WEAK_TYPE.HERO_TEAM_AUTO);
    GuideWeak.inst.removeWeakGuid(GUIDE_WEAK_TYPE.HERO_TEAM_COMBAT);
  }

  /** Shows what the battle type requires and the buttons that make sense for it, and empties the team. */
  private updateUI(): void {
    const { view } = this;
    const { strBan, strBanTip, nEnemyPower, nCombatBtnLangId } = this.m_param;
    view.setPage('status', !!strBanTip);
    view.getChild('text_forbidden').text = strBanTip;
    view.setPage('c_enemy', nEnemyPower > 0);
    view.getChild('text_enemy').text = ComFunConfig.frameValue2(nEnemyPower);
    view.getChild('list_title').selectedIndex = this.m_nListJobIdx;
    view.getChild('list_county').selectedIndex = this.m_nListCountIdx;

    const isTroopGroup = this.type === BattleType.COMBAT_TYPE_GROUPS;
    const isExpedition = this.type === BattleType.COMBAT_TYPE_ZSXY_ZS;
    const hasHeroRules = !!strBan;
    // The button with recommended line-ups.
    view.getChild('btn_lineup').visible = !isExpedition && !hasHeroRules;
    // Hides the button where only the strongest team is accepted, because recommended heroes may not belong to that
    // team.
    view.getChild('btn_recommendHero').visible = !choice.isStrongestTeamRequired(this);
    // Only troop groups can be sorted by other values than power, and have a name.
    view.getChild('com_team_item').visible = isTroopGroup;
    const okText = isTroopGroup ? Text.CONFIRM : nCombatBtnLangId || FIGHT_TEXT;
    view.getChild('btn_ok').getChild('title').text = TemplateReader.getLanguageById(okText);
    view.setPage('c_team', isTroopGroup);
    if (isTroopGroup) view.getChild('text_name').text = groupName(this);

    // The first power is shown at once. Only later changes count up or down.
    this.shownPower = -1;
    this.board.fill(null);
    this.figures.clear();
  }

  // Showing the team

  /** Called after each change of the team, and when the player chooses another job or country. */
  update(): void {
    this.showRebirth();
    this.updateHeroArray();
    this.updateUnion();
    this.updateRecommendTeam();
    this.updateTeam();
    this.links.updateLink(this.board, this.m_isDisplaySuccess ? this.m_mapAddHeroID : []);
    this.m_mapAddHeroID = [];
  }

  /** Lists the heroes of the job and the country that the player has chosen. */
  private updateHeroArray(): void {
    // The rules of a battle can require certain grades.
    this.m_mapHeroPotential = new Map(candidatesOf(this).map(({ heroData: { id, potential } }) => [id, potential]));
    const country = this.m_nListCountIdx;
    const heroesOfJob = this.m_mapHeroData.get(this.m_nListJobIdx) ?? [];
    // The revival hint moves to the first defeated hero of the new list.
    this.m_nDieHeroID = 0;
    this.m_aryHero = country ? heroesOfJob.filter(({ heroData }) => heroData.country === country) : heroesOfJob;
    this.view.getChild('list_hero').numItems = this.m_aryHero.length;
    const isListEmpty = !this.m_aryHero.length;
    this.view.setPage('c_own', isListEmpty);
  }

  /** Shows the heroes at their positions, and everything that depends on them: power, food, hints. */
  private updateTeam(): void {
    const heroes = placedHeroes(this);
    const hasRoom = heroes.length < this.m_nMaxHeroValue;
    const isDefeated = (hero: HeroDataClass) => availability.isDefeatedForOffice(this, hero.id);
    this.figures.show(this.board, hasRoom, isDefeated);
    this.showHeroCount(heroes.length);
    this.showPower(powerOf(this));
    this.showFood();
    const placedIds = this.board.map((hero) => hero?.id ?? 0);
    const { m_strHeroID: previousTeam } = this;
    // The team with which the window opens does not flash.
    if (previousTeam) this.flashCountries(placedIds);
    this.m_strHeroID = placedIds.join(':');
    this.showHints(placedIds);
    const isTroopGroup = this.type === BattleType.COMBAT_TYPE_GROUPS;
    if (isTroopGroup) this.showSpeedsAndLoad(heroes.map((hero) => hero.id));
  }

  /** Shows how many heroes the team has, if the battle type requires a certain number. */
  private showHeroCount(count: number): void {
    const { RGB_C_ZiSeManZuLvColor: GREEN, RGB_C_JINGSHIHONGColor: RED } = GameDataConfig;
    const isAllowed = count >= this.m_nMinHeroValue && count <= this.m_nMaxHeroValue;
    const label = this.view.getChild('text_player_vale');
    label.visible = Number(this.m_temFormation?.num) !== ANY_NUMBER;
    label.text = TemplateReader.getLanguageById(HEROES_OF_TEXT, [isAllowed ? GREEN : RED, count, this.m_nMaxHeroValue]);
  }

  /**
   * Up to `LAST_HINTED_LEVEL`, a hand points at the button that the player should tap next: at the one that sets up the
   * recommended team, then at the one that begins the battle.
   */
  private showHints(placedIds: readonly number[]): void {
    const { HERO_TEAM_AUTO, HERO_TEAM_COMBAT } = GUIDE_WEAK_TYPE;
    const hints = GuideWeak.inst;
    hints.removeWeakGuid(HERO_TEAM_AUTO);
    hints.removeWeakGuid(HERO_TEAM_COMBAT);
    const isRecommendedTeam = this.m_aryRecommendTeam.every((id) => placedIds.includes(id));
    if (CharData.lv <= LAST_HINTED_LEVEL) hints.addWeakGuid(isRecommendedTeam ? HERO_TEAM_COMBAT : HERO_TEAM_AUTO);
    this.view.getChild('btn_auto').setPage('c_ani', hints.isWeakGuid(HERO_TEAM_AUTO));
    this.view.getChild('btn_ok').setPage('c_ani', hints.isWeakGuid(HERO_TEAM_COMBAT));
  }

  private showSpeedsAndLoad(heroIds: readonly number[]): void {
    const sums = teamSums(heroIds);
    const list = this.view.getChild('lst_message');
    list.itemRenderer = (index, item) => {
      item.setPage('c_icon', index);
      item.getChild('title').text = sums[index];
    };
    list.numItems = sums.length;
  }

  /** Shows the team's power. After the first time, the number counts up or down to a new value. */
  private showPower(power: number): void {
    if (power === this.shownPower) return;
    const label = this.view.getChild('com_power');
    this.stopRolling();
    const isFirstTime = this.shownPower < 0;
    if (isFirstTime) {
      label.getChild('text_power').text = ComFunConfig.frameValue2(power);
      label.setPage('c_showadd', NO_DIFFERENCE);
    } else {
      this.rollingNumbers = ManageBasis.TweenEffect.playNum(this.shownPower, power, label);
    }
    this.shownPower = power;
  }

  private stopRolling(): void {
    for (const number of this.rollingNumbers) Tween.clearAll(number);
    this.rollingNumbers = [];
  }

  /** Shows the food that the battle costs, and a button to get more if the player has too little. */
  private showFood(): void {
    const cost = foodOf(this);
    const ownedFood = CharData.armyFood;
    const costText = ComFunConfig.frameAbridgeColorCurrAndNeed(ownedFood, cost);
    this.view.getChild('com_cost_food').getChild('title').text = costText;
    this.view.getChild('btn_buy').visible = cost > ownedFood;
    this.view.setPage('foodstatus', !!cost);
  }

  /** When heroes join, the symbol of their country flashes under all heroes of that country. */
  private flashCountries(placedIds: readonly number[]): void {
    const previousIds = this.m_strHeroID.split(':').map(Number);
    this.m_mapAddHeroID = placedIds.filter((id) => id && !previousIds.includes(id));
    const countries = this.m_mapAddHeroID.map((id) => Number(HeroData.getHeroById(id)?.country));
    this.board.forEach((hero, place) => {
      if (hero && countries.includes(hero.country)) this.figures.flash(place, hero.country);
    });
  }

  /** Lists the unions (upgrade lines) that several heroes of the team use, with the number of these heroes. */
  private updateUnion(): void {
    const heroesByUnion = new Map<number, number[]>();
    for (const hero of placedHeroes(this)) {
      const union = shownUnion(hero);
      heroesByUnion.set(union, [...(heroesByUnion.get(union) ?? []), hero.id]);
    }
    const sharedUnions = [...heroesByUnion]
      .filter(([union, heroIds]) => union > 0 && heroIds.length > 1)
      .sort(([unionA], [unionB]) => unionA - unionB);
    const list = this.view.getChild('lst_union');
    list.itemRenderer = (index, item) => {
      const [union, aryHeroID] = sharedUnions[index];
      item.setPage('c_type', union);
      item.getChild('title').text = String(aryHeroID.length);
      item.offAll(this);
      item.onClick(this, () => openPanel(PanelManageIdx.HERO_TEAM_UNION_INFO, { aryHeroID }));
    };
    list.numItems = sharedUnions.length;
  }

  // The list of heroes

  /** Shows a hero in the list: whether he is in the team, his union, and why he cannot join. */
  private onRenderHeroItem(index: number, cell: Cell): void {
    const candidate = this.m_aryHero[index];
    const { heroData: hero, nHeroHpPer: health } = candidate;
    // The list shows heroes without their troops.
    ComHero.create({ com: cell, heroData: hero, isShowArmy: 0 });
    const button = cell as UiButton;
    button.selected = placeOf(this, hero.id) >= 0;
    const union = shownUnion(hero);
    cell.setPage('c_union', !!union);
    cell.getChild('com_union').setPage('c_type', union);
    this.showCandidateState(candidate, cell);
    const isHealthTracked = health >= 0;
    if (isHealthTracked) {
      cell.getChild('com_hp').max = FULL_HEALTH;
      cell.getChild('com_hp').value = health;
    }
    cell.offAll(this);
    cell.onClick(this, this.onClickHeroItem, [candidate, button]);
  }

  /** Shows whether a hero is free, busy or defeated. For beginners, one defeated hero has a hint how to revive him. */
  private showCandidateState(candidate: HeroTeam_Hero, cell: Cell): void {
    const { id } = candidate.heroData;
    const { page, text = '', touchable = true } = stateOf(this, candidate);
    cell.setPage('status', page);
    cell.getChild('text_teamid').text = text;
    cell.touchable = touchable;
    // A tap does not revive heroes who were defeated elsewhere, although they have the same page.
    const canReviveByTap = page === FALLEN_PAGE && hasFallen(this, candidate);
    const isBeginner = CharData.lv < REVIVAL_HINT_BELOW_LEVEL;
    // The first defeated hero who is drawn has the hint, until the list changes.
    if (canReviveByTap && isBeginner) this.m_nDieHeroID ||= id;
    const hasRevivalHint = this.m_nDieHeroID === id;
    cell.getChild('text_dead_tip').visible = hasRevivalHint;
  }

  /** A tap on a hero in the list adds him to the team or removes him. A defeated hero can be revived instead. */
  private onClickHeroItem(candidate: HeroTeam_Hero, cell: UiButton): void {
    const { heroData: hero } = candidate;
    const isDefeated = this.isUseState() && !otherTeam(this, hero) && hasFallen(this, candidate);
    if (isDefeated) this.onTeamRebirth();
    const hasTeamChanged = !isDefeated && this.onClickHero(candidate);
    // The tap has switched the cell's selection, which must show whether the hero is in the team.
    if (!hasTeamChanged) cell.selected = placeOf(this, hero.id) >= 0;
  }

  /** Adds a hero to the team or removes him. Returns false if nothing changed. */
  private onClickHero(candidate: HeroTeam_Hero): boolean {
    if (!this.needAvailable(candidate)) return false;
    const { id } = candidate.heroData;
    const place = placeOf(this, id);
    const isInTeam = place >= 0;
    if (isInTeam) this.board[place] = null;
    else if (!this.addToTeam(id)) {
      prompt(NO_ROOM_TEXT, this.m_nMaxHeroValue);
      return false;
    }
    this.update();
    return true;
  }

  /** Whether the player can choose a hero. If not, a message says so, unless the list already shows the reason. */
  private needAvailable(candidate: HeroTeam_Hero): boolean {
    const isForbidden = candidate.nForbiddenType > FREE;
    const isInOtherTeam = !!otherTeam(this, candidate.heroData);
    const doesListShowReason = isForbidden || isInOtherTeam;
    if (doesListShowReason) return false;
    if (!this.isUsable(candidate)) {
      prompt(Text.HERO_NOT_AVAILABLE);
      return false;
    }
    const hasHealth = candidate.nHeroHpPer !== 0;
    return hasHealth;
  }

  /** Positions of the defeated heroes in the list. */
  private get defeatedIndexes(): number[] {
    if (!this.isUseState()) return [];
    return this.m_aryHero.flatMap((candidate, index) => (hasFallen(this, candidate) ? [index] : []));
  }

  /** Shows the button that scrolls to the defeated heroes while none of them is visible. */
  private showButtonToFallen(): void {
    const list = this.view.getChild('list_hero');
    const visibleArea = this.view.getChild('gra_testing');
    const left = visibleArea.localToStage().x;
    const right = visibleArea.localToStage(visibleArea.width).x;
    const isVisible = (index: number) => {
      const cell: UiObject | null = list.rowAt(index);
      return !!cell && cell.localToStage(cell.width).x > left && cell.localToStage().x < right;
    };
    const { defeatedIndexes } = this;
    this.view.setPage('cTip', defeatedIndexes.length > 0 && !defeatedIndexes.some(isVisible));
  }

  private scrollToFallen(): void {
    const [first] = this.defeatedIndexes;
    if (first !== undefined) this.view.getChild('list_hero').scrollToView(first, true, true);
  }

  /** Replaces the team by a recommended line-up that the player has chosen. */
  addHeroTeamToTeam(heroIds: readonly number[]): void {
    const missingIds = choice.takeLineUp(this, heroIds);
    if (missingIds.length) prompt(NOT_AVAILABLE_TEXT, missingIds.map(heroName).join(', '));
    this.update();
  }

  onClickAuto(): void {
    if (!choice.fillTeam(this)) prompt(Text.NO_TEAM);
    this.update();
    guideDone();
  }

  private get type(): number {
    return battleOf(this);
  }

  /** Value by which the list is sorted, see `FilterIdx`. */
  get filter(): number {
    return HeroTeam.FilterIdx;
  }

  // References to functions in other files

  static readonly getHeroList = heroCandidates;
  readonly isUseState = () => availability.isUseState(this);
  readonly isUsable = (candidate: HeroTeam_Hero) => availability.isUsable(this, candidate);
  readonly parseHeroNum = (battleType: number) => choice.parseHeroNum(this, battleType);
  readonly addToTeam = (heroId: number, place?: number) => choice.addToTeam(this, heroId, place);
  readonly updateRecommendTeam = () => choice.updateRecommendTeam(this);

  readonly onSortHero = (list: HeroTeam_Hero[]) => order.onSortHero(this, list);
  readonly sortHero = order.sortHero;
  readonly sortHeroCommonBattleTeam = (a: HeroTeam_Hero, b: HeroTeam_Hero) =>
    order.sortHeroCommonBattleTeam(this, a, b);
  readonly sortHeroZSXYZSTeam = (a: HeroTeam_Hero, b: HeroTeam_Hero) => order.sortHeroZSXYZSTeam(this, a, b);
  readonly sortHeroTowerTeam = (a: HeroTeam_Hero, b: HeroTeam_Hero) => order.sortHeroTowerTeam(this, a, b);
  readonly sortHeroGroup = (a: HeroTeam_Hero, b: HeroTeam_Hero) => order.sortHeroGroup(this, a, b);
  readonly sortHeroEx = (a: HeroTeam_Hero, b: HeroTeam_Hero) => order.sortHeroEx(this, a, b);

  static readonly isShowPowerMB = isShowPowerMB;
  readonly onClickSave = () => saving.onClickSave(this);
  readonly onComplete = (ids: readonly number[]) => saving.onComplete(this, ids);
  readonly eventHeroTeamUpdate = (key: number) => saving.eventHeroTeamUpdate(this, key);
}

/** Template ids of heroes. Empty positions have no uid and get the id 0. */
function idsOfUids(uids: readonly (number | string)[] = []): number[] {
  return uids.map((uid) => (Number(uid) > 0 ? HeroData.HeroUidToId(uid) : 0));
}

/** The union (upgrade line) that a hero uses; 0 for none, or before unions are unlocked. */
function shownUnion(hero: HeroDataClass): number {
  return FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_UNION) ? unionInForce(hero) : 0;
}
