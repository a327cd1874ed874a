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
import * as choice from './teamChoice';
import { battleOf, candidatesOf, emptyBoard, placedHeroes, placeOf } from './teamDraft';
import { TeamLinks } from './TeamLinks';
import * as order from './teamOrder';
import { MIN_TEAM_HEROES, MAX_TEAM_HEROES, TEAM_PLACES } from '../../core/teamPlaces';
import * as saving from './teamSaving';
import { teamSums } from './teamSums';

const { API } = Proto;
const FIGHT_TEXT = 105075;
const HELP_TEXT = 9900116;
const NO_ROOM_TEXT = 106021;
const NOT_AVAILABLE_TEXT = 106023;
const HEROES_OF_TEXT = 106129;
const LAST_HINTED_LEVEL = 45;
const REVIVAL_HINT_BELOW_LEVEL = 50;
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

/** Window to set up a team: above, the six positions of the team; below, the heroes to choose from. */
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
  m_nListCountIdx = 0;
  m_aryRecommendTeam: number[] = [];
  readonly m_saveParam = new saving.HeroTeam_SaveParam();
  readonly board = emptyBoard();
  private readonly figures: TeamBoard;
  private readonly links = new TeamLinks(this.view);
  private m_aryHero: HeroTeam_Hero[] = [];
  private m_nListJobIdx = 0;
  private m_strHeroID = '';
  /** Ids of the heroes who joined in the last change of the team. */
  private m_mapAddHeroID: number[] = [];
  /** Whether the window is fully displayed. Until then, the team is shown without effects. */
  private m_isDisplaySuccess = false;
  /** Id of the first fallen hero in the list. Only his cell explains that a tap revives him. */
  private m_nDieHeroID = 0;
  private shownPower = -1;
  private rolling: { value: number }[] = [];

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
    list.scrollPane?.on('scroll', this, this.onScroll);
    this.makeTabs();
    view.getChild('btn_auto').onClick(this, this.onClickAuto);
    view.getChild('btn_ok').onClick(this, this.onClickSave);
    view.getChild('btn_lineup').onClick(this, () => openPanel(PanelManageIdx.HERO_TEAM_LINE_UP));
    view.getChild('com_team_item').onClick(this, this.openFilter);
    view.getChild('btn_jump').onClick(this, () => openPanel(PanelManageIdx.PUB_DLG));
    view.getChild('btn_buy').onClick(this, () => saving.showFoodSources(this));
    view.getChild('btn_tip').onClick(this, this.scrollToFallen);
    view.getChild('btn_rebirth').onClick(this, () => openPanel(PanelManageIdx.COMMON_BATTLE_REVIVE));
    view.getChild('n93').onClick(this, () => view.getChild('text_name').focus());
    view.getChild('add').onClick(this, () => view.setPage('c_tips', 0));
    view.getChild('btn_army_tips').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_army_tips')));
    view.getChild('btn_auto').getChild('title').text = TemplateReader.getLanguageById(Text.AUTO);
    view.getChild('com_cost_food').getChild('icon').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD);
  }

  private makeTabs(): void {
    const { view } = this;
    const allText = TemplateReader.getLanguageById(Text.ALL);
    const tabs = [
      [
        view.getChild('list_title'),
        GameDataConfig.HERO_JOB_END,
        (i: number) => HeroData.getJobName(i),
        (i: number) => (this.m_nListJobIdx = i),
      ],
      [
        view.getChild('list_county'),
        GameDataConfig.HERO_COUNTRY_END,
        (i: number) => HeroData.getCountry(i).text,
        (i: number) => (this.m_nListCountIdx = i),
      ],
    ] as const;
    for (const [list, count, nameOf, choose] of tabs) {
      nameTabs(list, allText, count, nameOf);
      list.on('clickitem', this, () => {
        choose(list.selectedIndex);
        this.update();
        view.getChild('list_hero').scrollToView(0);
      });
    }
  }

  // Opening and closing

  override onDisplay(record: HeroTeamParam): boolean {
    super.onDisplay(record);
    this.m_param = record;
    this.m_saveParam.init();
    this.m_isDisplaySuccess = false;
    this.links.clear();
    this.m_strHeroID = '';
    this.m_mapAddHeroID = [];
    this.m_banLogic = record.strBan ? new BanLogic(record.strBan) : null;
    this.view.visible = !record.isOnlyTeamRebirth;
    this.m_temFormation = TemplateReader.getTemplateById(TemplateReader.FORMATION, this.type);
    record.aryHero ??= heroCandidates(record.strBan);
    this.m_nListJobIdx = this.m_nListCountIdx = 0;
    HeroTeam.FilterIdx = 0;
    const { min, max } = this.parseHeroNum(this.type);
    this.m_nMinHeroValue = min;
    this.m_nMaxHeroValue = max;
    this.sortCandidates(record.aryHero);
    GameEventManager.onMsg(
      API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq,
      this,
      this.eventCityWarGetPlayerDispatchGroupResp,
    );
    if (record.isOnlyTeamRebirth) this.hideBg();
    else this.showTeam();
    ManageBasis.classes.CityWarLogic.getPlayerDispatchGroup(2);
    return true;
  }

  private showTeam(): void {
    this.updateUI();
    this.startingTeam().forEach((id, place) => id && this.addToTeam(Number(id), place));
    const { view } = this;
    view.getChild('com_team_item').selected = false;
    this.update();
    this.onScroll();
    view.getChild('list_hero').scrollToView(0);
    TweenEffect.clearTweenEffect();
    guideDone();
    this.listen();
    const least = this.m_nMinHeroValue;
    if (
      this.type === BattleType.COMBAT_TYPE_GROUPS &&
      candidatesOf(this).filter((one) => this.isUsable(one)).length < least
    )
      prompt(Text.NO_TEAM);
    view.getChild('btn_jump').visible =
      !!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_PUB) &&
      this.m_aryRecommendTeam.length < least &&
      HeroLogic.getNoTownedHero().length > 0;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.m_isDisplaySuccess = true;
  }

  private sortCandidates(heroes: readonly HeroTeam_Hero[]): void {
    const { nCityID } = this.m_param;
    const revivals =
      Number(this.m_temFormation?.allowRebirth) === 1
        ? Number(
            (
              TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv) as
                | { rebirthCount?: unknown }
                | undefined
            )?.rebirthCount ?? 0,
          )
        : 0;
    this.m_mapHeroData = new Map([[0, []]]);
    for (const candidate of heroes) {
      const row = TemplateReader.getTemplateById(TemplateReader.HERO, candidate.heroData.id);
      if (!row) continue;
      candidate.temHero = row;
      candidate.nCityID = nCityID;
      candidate.nMaxRebirthValue = revivals;
      const job = row.job;
      if (!this.m_mapHeroData.has(job)) this.m_mapHeroData.set(job, []);
      this.m_mapHeroData.get(job)!.push(candidate);
      candidatesOf(this).push(candidate);
    }
    for (const list of this.m_mapHeroData.values()) this.onSortHero(list);
  }

  /** Template ids of the heroes in the order of the team's six positions. */
  private startingTeam(): (number | string)[] {
    const { strSpecifiedDefaultHero } = this.m_param;
    const index = this.m_param.nGroupUID;
    const toIds = (uids: readonly (number | string)[] = []) =>
      uids.map((uid) => (Number(uid) > 0 ? HeroData.HeroUidToId(uid) : 0));
    switch (this.type) {
      case BattleType.COMBAT_TYPE_GROUPS:
        if (index > 0) return toIds(ManageBasis.PlayerGroupsData?.getGroupsByUID(index)?.aryHeroUID);
        break;
      case BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY:
      case BattleType.COMBAT_TYPE_OFFICER:
        return toIds(CommonBattleTeamData.inst.tem_MapHero[index]?.heros);
      case BattleType.COMBAT_TYPE_ZSXY_ZS:
        return InstanceZSXYLogic.data.teams[index]?.aryValidHeroID ?? [];
      case BattleType.COMBAT_TYPE_TOWER:
        return toIds(TowerData.inst.selfTeam.find((team) => team.index === index)?.heroStr.split(','));
      default:
    }
    return strSpecifiedDefaultHero ? strSpecifiedDefaultHero.split(',') : HeroTeamLogic.getHeroTeam(this.type);
  }

  private listen(): void {
    this.figures.listen();
    GameEventManager.on(GameEventType.HERO_TEAM_UPDATE, this, this.eventHeroTeamUpdate);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.updateTeam);
    GameEventManager.on(GameEventType.HERO_TEAM_FILTER_UPDATE, this, this.eventHeroTeamFilterUpdate);
    for (const type of HERO_CHANGES) GameEventManager.on(type, this, this.eventHeroStatusUpdate);
    for (const reply of HERO_REPLIES) GameEventManager.onMsg(reply, this, this.eventHeroStatusUpdate);
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, this, this.eventPanelHide);
    if (this.type === BattleType.COMBAT_TYPE_GROUPS) saving.closeWhenGroupArrives(this);
  }

  protected override belongingsChanged(): void {
    this.eventHeroStatusUpdate();
  }

  /** Updates the heroes when another full-screen window closes, because they may have changed there. */
  private eventPanelHide(panel: { isFullScreen?: boolean }): void {
    if (panel.isFullScreen && panel !== this) this.eventHeroStatusUpdate();
  }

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

  /** Finds the troop groups that fight for this city, because heroes are revived by whole groups. */
  private eventCityWarGetPlayerDispatchGroupResp(reply: Reply<'ProtoCityWar_CityWarGetPlayerDispatchGroupReq'>): void {
    for (const group of reply.groups) {
      if (group.cityId !== this.m_param.nCityID) continue;
      const teamData = new HeroTeam_CityTeamData();
      teamData.nTeamID = group.groupUid;
      teamData.aryHeroID = splitList(group.heroStr, '|').map((hero) => Number(hero.split('_')[0]));
      for (const candidate of candidatesOf(this))
        if (teamData.aryHeroID.includes(candidate.heroData.id)) candidate.teamData = teamData;
    }
    this.eventHeroStatusUpdate();
    if (!this.m_param.isOnlyTeamRebirth) return;
    this.onTeamRebirth();
    this.closeInterface();
  }

  private onTeamRebirth(): void {
    const teams = new Map<number, HeroTeamRebirth_TeamData>();
    for (const candidate of this.m_aryHero) {
      if (!hasFallen(this, candidate)) continue;
      const {
        teamData: { nTeamID, aryHeroID },
        nCityID,
        nRebirthValue,
        nMaxRebirthValue,
      } = candidate;
      teams.set(nTeamID, { nTeamID, aryHeroID, nCityID, nRebirthValue, nMaxRebirthValue });
    }
    openPanel(PanelManageIdx.HERO_TEAM_REBIRTH_WND, { aryTeam: [...teams.values()] });
  }

  /** Adds heroes who were recruited while the window was open. */
  private addNewcomers(): void {
    const candidates = candidatesOf(this);
    const newcomers = heroCandidates(this.m_param.strBan).filter(
      ({ heroData }) => !candidates.some((one) => one.heroData.id === heroData.id),
    );
    if (!newcomers.length) return;
    if (candidates.some(({ nHeroHpPer }) => nHeroHpPer >= 0)) for (const one of newcomers) one.nHeroHpPer = 100;
    this.sortCandidates([...candidates, ...newcomers]);
  }

  private eventHeroStatusUpdate(): void {
    for (const candidate of candidatesOf(this))
      candidate.heroData = HeroData.getHeroById(candidate.heroData.id) ?? candidate.heroData;
    this.addNewcomers();
    for (const list of this.m_mapHeroData.values()) this.onSortHero(list);
    this.update();
  }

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

  /** Resets the window before it shows a team. */
  private updateUI(): void {
    const { view } = this;
    const { strBanTip, strBan, nCombatBtnLangId, nEnemyPower } = this.m_param;
    view.setPage('status', strBanTip ? 1 : 0);
    view.getChild('text_forbidden').text = strBanTip;
    view.setPage('c_team', this.type === BattleType.COMBAT_TYPE_GROUPS);
    view.setPage('c_enemy', nEnemyPower > 0);
    view.getChild('text_enemy').text = ComFunConfig.frameValue2(nEnemyPower);
    view.getChild('list_title').selectedIndex = this.m_nListJobIdx;
    view.getChild('list_county').selectedIndex = this.m_nListCountIdx;
    view.getChild('btn_lineup').visible = this.type !== BattleType.COMBAT_TYPE_ZSXY_ZS && !strBan;
    // Hides the button where only the strongest team is accepted, because recommended heroes may not belong to that
    // team.
    view.getChild('btn_recommendHero').visible = !choice.isStrongestTeamRequired(this);
    // Only troop groups can be sorted by other values than power.
    view.getChild('com_team_item').visible = this.type === BattleType.COMBAT_TYPE_GROUPS;
    view.getChild('btn_ok').getChild('title').text = TemplateReader.getLanguageById(
      this.type === BattleType.COMBAT_TYPE_GROUPS ? Text.CONFIRM : nCombatBtnLangId || FIGHT_TEXT,
    );
    if (this.type === BattleType.COMBAT_TYPE_GROUPS) view.getChild('text_name').text = saving.groupName(this);
    this.shownPower = -1;
    this.board.fill(null);
    this.figures.clear();
  }

  // Showing the team

  update(): void {
    this.showRebirth();
    this.updateHeroArray();
    this.updateUnion();
    this.updateRecommendTeam();
    this.updateTeam();
    this.links.updateLink(this.board, this.m_isDisplaySuccess ? this.m_mapAddHeroID : []);
    this.m_mapAddHeroID = [];
  }

  private updateHeroArray(): void {
    this.m_mapHeroPotential = new Map(candidatesOf(this).map(({ heroData: { id, potential } }) => [id, potential]));
    const country = this.m_nListCountIdx;
    const list = this.m_mapHeroData.get(this.m_nListJobIdx) ?? [];
    this.m_nDieHeroID = 0;
    this.m_aryHero = country ? list.filter(({ heroData }) => heroData.country === country) : list;
    this.view.getChild('list_hero').numItems = this.m_aryHero.length;
    this.view.setPage('c_own', this.m_aryHero.length ? 0 : 1);
  }

  private updateTeam(): void {
    const heroes = placedHeroes(this);
    this.figures.show(
      this.board,
      heroes.length < this.m_nMaxHeroValue,
      (hero) => this.type === BattleType.COMBAT_TYPE_OFFICER && ManageBasis.CityData.CityOfficer_ISDEAD(hero.id),
    );
    const { view } = this;
    const size = view.getChild('text_player_vale');
    const fits = heroes.length >= this.m_nMinHeroValue && heroes.length <= this.m_nMaxHeroValue;
    size.visible = Number(this.m_temFormation?.num) !== -1;
    size.text = TemplateReader.getLanguageById(HEROES_OF_TEXT, [
      fits ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor,
      heroes.length,
      this.m_nMaxHeroValue,
    ]);
    this.showPower(saving.powerOf(this));
    this.showFood();
    const board = this.board.map((hero) => hero?.id ?? 0);
    if (this.m_strHeroID) this.flashCountries(board);
    this.m_strHeroID = board.join(':');
    this.showHints(board);
    if (this.type === BattleType.COMBAT_TYPE_GROUPS) this.showSums(heroes.map((hero) => hero.id));
  }

  /** Up to `LAST_HINTED_LEVEL`, a hand points at the button that the player should tap next. */
  private showHints(board: readonly number[]): void {
    const { HERO_TEAM_AUTO, HERO_TEAM_COMBAT } = GUIDE_WEAK_TYPE;
    const hints = GuideWeak.inst;
    hints.removeWeakGuid(HERO_TEAM_AUTO);
    hints.removeWeakGuid(HERO_TEAM_COMBAT);
    if (CharData.lv <= LAST_HINTED_LEVEL) {
      hints.addWeakGuid(this.m_aryRecommendTeam.some((id) => !board.includes(id)) ? HERO_TEAM_AUTO : HERO_TEAM_COMBAT);
    }
    this.view.getChild('btn_auto').setPage('c_ani', hints.isWeakGuid(HERO_TEAM_AUTO));
    this.view.getChild('btn_ok').setPage('c_ani', hints.isWeakGuid(HERO_TEAM_COMBAT));
  }

  private showSums(heroIds: readonly number[]): void {
    const sums = teamSums(heroIds);
    const list = this.view.getChild('lst_message');
    list.itemRenderer = (index, item) => {
      item.setPage('c_icon', index);
      item.getChild('title').text = sums[index];
    };
    list.numItems = sums.length;
  }

  private showPower(power: number): void {
    const shown = this.view.getChild('com_power');
    if (power === this.shownPower) return;
    this.stopRolling();
    if (this.shownPower < 0) {
      shown.getChild('text_power').text = ComFunConfig.frameValue2(power);
      shown.setPage('c_showadd', 0);
    } else {
      this.rolling = ManageBasis.TweenEffect.playNum(this.shownPower, power, shown);
    }
    this.shownPower = power;
  }

  private stopRolling(): void {
    for (const number of this.rolling) Tween.clearAll(number);
    this.rolling = [];
  }

  private showFood(): void {
    const need = saving.foodOf(this);
    const owned = CharData.armyFood;
    this.view.getChild('com_cost_food').getChild('title').text = ComFunConfig.frameAbridgeColorCurrAndNeed(owned, need);
    this.view.getChild('btn_buy').visible = need > owned;
    this.view.setPage('foodstatus', need ? 1 : 0);
  }

  /** When heroes join, the symbol of their country flashes under all heroes of that country. */
  private flashCountries(board: readonly number[]): void {
    const before = this.m_strHeroID.split(':').map(Number);
    this.m_mapAddHeroID = board.filter((id) => id && !before.includes(id));
    const countries = this.m_mapAddHeroID.map((id) => Number(HeroData.getHeroById(id)?.country));
    this.board.forEach((hero, place) => {
      if (hero && countries.includes(hero.country)) this.figures.flash(place, hero.country);
    });
  }

  private updateUnion(): void {
    const list = this.view.getChild('lst_union');
    const unions = new Map<number, number[]>();
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_UNION)) {
      for (const hero of placedHeroes(this)) {
        const union = unionInForce(hero);
        unions.set(union, [...(unions.get(union) ?? []), hero.id]);
      }
    }
    const shown = [...unions].filter(([type, heroes]) => type > 0 && heroes.length > 1).sort(([a], [b]) => a - b);
    list.itemRenderer = (index, item) => {
      const [type, aryHeroID] = shown[index];
      item.setPage('c_type', type);
      item.getChild('title').text = String(aryHeroID.length);
      item.offAll(this);
      item.onClick(this, () => openPanel(PanelManageIdx.HERO_TEAM_UNION_INFO, { aryHeroID }));
    };
    list.numItems = shown.length;
  }

  // The list of heroes

  private onRenderHeroItem(index: number, cell: Cell): void {
    const candidate = this.m_aryHero[index];
    const { heroData: hero } = candidate;
    ComHero.create({ com: cell, heroData: hero, isShowArmy: 0 });
    const button = cell as UiButton;
    button.selected = placeOf(this, hero.id) >= 0;
    const union = FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_UNION) ? unionInForce(hero) : 0;
    cell.setPage('c_union', union ? 1 : 0);
    cell.getChild('com_union').setPage('c_type', union);
    const { page, text = '', touchable = true } = stateOf(this, candidate);
    cell.setPage('status', page);
    cell.getChild('text_teamid').text = text;
    cell.touchable = touchable;
    if (page === FALLEN_PAGE && hasFallen(this, candidate) && CharData.lv < REVIVAL_HINT_BELOW_LEVEL)
      this.m_nDieHeroID ||= hero.id;
    cell.getChild('text_dead_tip').visible = this.m_nDieHeroID === hero.id;
    if (candidate.nHeroHpPer >= 0) {
      cell.getChild('com_hp').max = 100;
      cell.getChild('com_hp').value = candidate.nHeroHpPer;
    }
    cell.offAll(this);
    cell.onClick(this, this.onClickHeroItem, [candidate, button]);
  }

  private onClickHeroItem(candidate: HeroTeam_Hero, cell: UiButton): void {
    const fallen = this.isUseState() && !otherTeam(this, candidate.heroData) && hasFallen(this, candidate);
    if (fallen) this.onTeamRebirth();
    if (fallen || !this.onClickHero(candidate)) cell.selected = placeOf(this, candidate.heroData.id) >= 0;
  }

  /** Adds a hero to the team or removes him. Returns false if nothing changed. */
  private onClickHero(candidate: HeroTeam_Hero): boolean {
    const { id } = candidate.heroData;
    if (candidate.nForbiddenType > FREE || otherTeam(this, candidate.heroData)) return false;
    if (!this.isUsable(candidate)) {
      prompt(Text.HERO_NOT_AVAILABLE);
      return false;
    }
    if (candidate.nHeroHpPer === 0) return false;
    const place = placeOf(this, id);
    if (place >= 0) this.board[place] = null;
    else if (!this.addToTeam(id)) {
      prompt(NO_ROOM_TEXT, this.m_nMaxHeroValue);
      return false;
    }
    this.update();
    return true;
  }

  private get fallen(): number[] {
    return this.isUseState() ? this.m_aryHero.flatMap((candidate, i) => (hasFallen(this, candidate) ? [i] : [])) : [];
  }

  /** Shows the button that scrolls to the fallen heroes while none of them is visible. */
  private onScroll(): void {
    const { fallen } = this;
    const list = this.view.getChild('list_hero');
    const area = this.view.getChild('gra_testing');
    const left = area.localToStage().x;
    const right = area.localToStage(area.width).x;
    const seen = fallen.some((index) => {
      const cell: UiObject | null = list.rowAt(index);
      return !!cell && cell.localToStage(cell.width).x > left && cell.localToStage().x < right;
    });
    this.view.setPage('cTip', fallen.length && !seen ? 1 : 0);
  }

  private scrollToFallen(): void {
    const [first] = this.fallen;
    if (first !== undefined) this.view.getChild('list_hero').scrollToView(first, true, true);
  }

  /** Replaces the team by a recommended line-up that the player has chosen. */
  addHeroTeamToTeam(heroIds: readonly number[]): void {
    const missing = choice.takeLineUp(this, heroIds);
    if (missing.length) prompt(NOT_AVAILABLE_TEXT, missing.map(heroName).join(', '));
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
  readonly isUseState = () => choice.isUseState(this);
  readonly isUsable = (candidate: HeroTeam_Hero) => choice.isUsable(this, candidate);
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

  static readonly isShowPowerMB = saving.isShowPowerMB;
  readonly onClickSave = () => saving.onClickSave(this);
  readonly onComplete = (ids: readonly number[]) => saving.onComplete(this, ids);
  readonly eventHeroTeamUpdate = (key: number) => saving.eventHeroTeamUpdate(this, key);
}
