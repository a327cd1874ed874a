import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { GUARD_JOB, MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { Proto, type Reply } from '../../proto/Proto';
import { QF_Window } from '../framework/QF_Window';
import { buyRevivals, REQUEST_BUY_REVIVALS } from './buyRevivals';
import type { BattleTeam, CommonBattleTeamparam } from './CommonBattleTeamparam';
import { ComSlot } from './ComSlot';
import { EMPTY, emptyTeam, fillTeams, teamText } from './teamFill';
import { showTeamLook } from './teamLook';
import { teamName } from './teamName';

type Slot = UiOf<'Common/Com_Slot_Default'>;

/**
 * Number of teams shown and of teams that must be full, by battle type. For a city office, one team is needed for each
 * of its defending teams instead.
 */
const TEAM_COUNTS: Record<number, { shown: number; needed: number }> = {
  [BattleType.COMBAT_TYPE_XUNBAO]: { shown: 3, needed: 1 },
  [BattleType.COMBAT_TYPE_DYNASTY_PVE]: { shown: 2, needed: 2 },
  [BattleType.COMBAT_TYPE_GODOFWAR]: { shown: 3, needed: 3 },
  [BattleType.COMBAT_TYPE_OFFICER]: { shown: 5, needed: 1 },
};
/** Names of the children of a team's cell, in the list for two teams and in the list for more teams. */
const CELL_OF_TWO = { name: 'text_team_name', power: 'text_power', heroes: 'list_team' };
const CELL_OF_MANY = { name: 'title', power: 'text_integral', heroes: 'lst_hero' };
/** Value of `type` in the hero table for heroes of the front row. */
const FRONT_ROW = 1;
const OFFICE_TEAMS = 5;
/** Pages of "c_state": what is shown below the teams. */
enum Footer {
  TEAM_BUTTON,
  /** A text that the teams cannot be changed. */
  HUNT_IS_RUNNING,
  REVIVALS,
}
/** Pages of "is_show" of a slot in a team. */
enum PlacePage {
  HERO,
  EMPTY,
}
const CLEAR_TEXT = 912069;
const REVIVED_TEXT = 1106073;
/** Page of "c_state" for the look of a team in the dynasty campaign. */
const DYNASTY_LOOK = 28;
/** Value of `type` in a request about city offices. */
const REQUEST_REVIVE = 5;

/**
 * Lets the player arrange his teams for a battle in which he fights with several teams, for example for a city office.
 * A tap on a team opens the window where the player places its heroes, and a button fills all teams with the strongest
 * free heroes. `send` sends the teams when the player confirms them.
 */
export class CommonBattleTeam extends QF_Window<'Common/Com_embattle'> {
  private record!: CommonBattleTeamparam;
  private type = 0;

  constructor() {
    super('Common/Com_embattle');
    for (const name of ['lst_team', 'lst_team2'] as const) this.view.getChild(name).setRenderer(this, this.drawTeam);
    this.view.getChild('btn_none').onClick(this, this.onAutoOrClear);
    this.view.getChild('btn_complete').onClick(this, this.onConfirm);
    this.view.getChild('btn_add2').onClick(this, buyRevivals);
  }

  /** Shows the teams in `record`. For a city office, these are the teams that the player has saved for such fights. */
  override onDisplay(record: CommonBattleTeamparam): boolean {
    super.onDisplay(record);
    if (record.BatleType === BattleType.COMBAT_TYPE_OFFICER) record.mapHero = savedOfficerTeams();
    if (!record.mapHero) return false;
    // The tutorial may have waited for this window.
    guideDone();
    this.record = record;
    this.type = record.BatleType;
    this.teamData.tem_MapHero = record.mapHero;
    this.update();
    GameEventManager.on(GameEventType.PHANTOMSELECT_UPDATE, this, this.update);
    GameEventManager.onMsg(Proto.API.ProtoCityPos_CityPosCommonReq, this, this.onOfficeReply);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.teamData.tem_MapHero = {};
    this.teamData.phantom = {};
  }

  /** Called when the player closes the window, and after he has confirmed his teams. */
  override closeInterface(): void {
    const { closeHandler } = this.record;
    this.record.closeHandler = null;
    super.closeInterface();
    closeHandler?.run();
  }

  /** Draws the teams and the buttons below them. */
  update(): void {
    const { view, hasTwoTeams } = this;
    view.setPage('c_num', hasTwoTeams);
    this.showFooter();
    view.getChild(hasTwoTeams ? 'lst_team2' : 'lst_team').numItems = this.shownTeams;
    // The button attracts attention when the player can fight for a city office.
    view.getChild('btn_complete').setPage('c_ani', this.canFightForOffice);
  }

  /** Shows below the teams how many heroes can be revived, that the teams are hunting, or the button to fill them. */
  private showFooter(): void {
    const { view } = this;
    if (this.isForOffice) {
      view.setPage('c_state', Footer.REVIVALS);
      view.setPage('c_rebirth', ManageBasis.CityData.CityOfficerDeadHero.length > 0);
      this.showRevives();
      return;
    }
    view.setPage('c_state', this.isHunting ? Footer.HUNT_IS_RUNNING : Footer.TEAM_BUTTON);
    // The button fills the teams, or empties them if they are full.
    view.getChild('btn_none').title = TemplateReader.getLanguageById(this.areTeamsComplete ? CLEAR_TEXT : Text.AUTO);
  }

  /** Whether the player arranges his teams for fights for a city office. */
  private get isForOffice(): boolean {
    return this.type === BattleType.COMBAT_TYPE_OFFICER;
  }

  /** Whether a treasure hunt is running. The teams cannot be changed until it is over. */
  private get isHunting(): boolean {
    return this.type === BattleType.COMBAT_TYPE_XUNBAO && !!ManageBasis.classes.InstanceXBLogic.inst.checkIsInFb();
  }

  private get shownTeams(): number {
    return TEAM_COUNTS[this.type]?.shown ?? 3;
  }

  private get hasTwoTeams(): boolean {
    return this.shownTeams === 2;
  }

  /** Number of teams that must be ready. For a city office, one for each team that defends it. */
  private get neededTeams(): number {
    return this.isForOffice ? splitList(this.record.OfficerTm?.npc).length : (TEAM_COUNTS[this.type]?.needed ?? 3);
  }

  private get areTeamsComplete(): boolean {
    const showsMessage = false;
    return this.teamData.checkTeamNum(showsMessage, this.neededTeams);
  }

  private get canFightForOffice(): boolean {
    const showsMessage = false;
    return this.isForOffice && !!this.teamData.checkOfficerTeam(this.neededTeams, showsMessage);
  }

  private get teamData() {
    return ManageBasis.classes.CommonBattleTeamData!.inst;
  }

  private team(index: number): BattleTeam {
    return (this.teamData.tem_MapHero as Record<number, BattleTeam>)[index] ?? { heros: [] };
  }

  /** The heroes of a team that the player still owns, in the order of the team. */
  private heroes(index: number) {
    return this.team(index)
      .heros.map((uid) => ManageBasis.HeroData.getHeroByUid(uid))
      .filter((hero) => !!hero);
  }

  private power(index: number): number {
    return ManageBasis.classes.HeroData.getTeamPower(this.heroes(index));
  }

  /** Shows name, power and heroes of a team. A tap on the heroes opens the window in which the player changes them. */
  private drawTeam(index: number, cell: UiComponent): void {
    const heroes = this.heroes(index);
    const children = this.hasTwoTeams ? CELL_OF_TWO : CELL_OF_MANY;
    cell.getChild(children.name).text = teamName(index);
    cell.getChild(children.power).text = ComFunConfig.frameValue2(this.power(index));
    const list = cell.getChild(children.heroes) as UiList;
    list.itemRenderer = (place, slot) => this.drawHero(heroes[place], slot);
    list.numItems = MAX_TEAM_HEROES;
    list.offClick(this, this.edit).onClick(this, this.edit, [index]);
    if (this.isForOffice) this.drawReviveButton(index, cell);
    else if (this.hasTwoTeams) this.drawFormation(index, cell as UiOf<'Common/Com_embattle.lst_team2_item'>);
  }

  /** Shows a button beside a team whose heroes have fallen in a fight for a city office. */
  private drawReviveButton(index: number, cell: UiComponent): void {
    const hasFallenHero = this.heroes(index).some((hero) => this.isFallen(hero.id));
    cell.setPage('c_state', hasFallenHero);
    cell.findChild('btn_rebirth')?.offClick(this, this.revive).onClick(this, this.revive, [index]);
  }

  /** Shows a hero of a team, grey if he has fallen in a fight for a city office. */
  private drawHero(hero: ReturnType<CommonBattleTeam['heroes']>[number] | undefined, slot: Slot): void {
    slot.setPage('is_show', hero ? PlacePage.HERO : PlacePage.EMPTY);
    if (!hero) {
      ComSlot.clear(slot);
      slot.setPage('c_dead', false);
      return;
    }
    ComSlot.createEx(slot, {
      type: ComSlot.HERO,
      itemID: hero.id,
      itemValue: hero.lv,
      heroRank: hero.rank,
      star: hero.star,
      potential: hero.potential,
    });
    slot.setPage('c_dead', this.isForOffice && this.isFallen(hero.id));
  }

  private isFallen(heroId: number): boolean {
    return ManageBasis.CityData.CityOfficer_ISDEAD(heroId);
  }

  /** Shows one of the two teams of the dynasty campaign as it will appear on the map. */
  private drawFormation(index: number, cell: UiOf<'Common/Com_embattle.lst_team2_item'>): void {
    const heroIds = this.heroes(index).map((hero) => hero.id);
    cell.getChild('btn_item1').offClick(this, this.edit).onClick(this, this.edit, [index]);
    cell.setPage('c_state', DYNASTY_LOOK);
    const { phantomShowHeroID: heroFigure, phantomShowArmyID: troopFigure } = this.lookOf(index);
    showTeamLook(cell, heroIds, heroFigure, troopFigure);
    cell.getChild('btn_swap').offClick(this, this.choosePhantom).onClick(this, this.choosePhantom, [index]);
  }

  /** The figures that the player has chosen for a team, or else the default ones. */
  private lookOf(index: number) {
    // "hero:troop type"
    const [heroId, armyId] = TemplateReader.getGameConfig(Setting.DEFAULT_FIGURES).split(':').map(Number);
    return (this.teamData.phantom[index] ??= {
      pHeroUID: 0,
      pArmyUID: 0,
      phantomShowHeroID: heroId,
      phantomShowArmyID: armyId,
    });
  }

  /** Lets the player choose with which figures a team appears on the map. */
  private choosePhantom(index: number): void {
    const { pHeroUID, pArmyUID, phantomShowHeroID, phantomShowArmyID } = this.teamData.phantom[index];
    openPanel(PanelManageIdx.PHANTOM_SELECT, {
      teamIdx: index,
      aryHeroId: this.heroes(index).map((hero) => hero.id),
      pHeroUID,
      pArmyUID,
      showHeroID: phantomShowHeroID,
      showArmyID: phantomShowArmyID,
    });
  }

  /** Opens the window in which the player places the heroes of a team. */
  private edit(index: number): void {
    if (this.isHunting) {
      prompt(Text.TEAMS_ARE_HUNTING);
      return;
    }
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: this.isForOffice ? BattleType.COMBAT_TYPE_OFFICER : BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
      aryHero: ManageBasis.classes.heroCandidates(),
      nGroupUID: index,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      hCallback: Callback.of(this, (heroUids: number[], _name: string, team: number) => {
        this.setTeam(team, heroUids);
        this.update();
      }),
    });
  }

  /** Stores a team: hero uids by position. */
  private setTeam(index: number, heros: number[]): void {
    (this.teamData.tem_MapHero as Record<number, BattleTeam>)[index] = { heros };
    this.team(index).power = this.power(index);
  }

  /** Fills incomplete teams with the strongest free heroes. If all teams are complete, offers to empty them. */
  private onAutoOrClear(): void {
    if (!this.areTeamsComplete) {
      this.fillAll();
      return;
    }
    this.ask(TemplateReader.getLanguageById(Text.ASK_CLEAR_TEAMS), () => {
      const teams = this.teamData.tem_MapHero as Record<number, BattleTeam>;
      for (const index of Object.keys(teams)) teams[Number(index)] = { heros: emptyTeam(), power: 0 };
      this.teamData.phantom = {};
      this.update();
    });
  }

  /** Fills the teams one after another with the strongest heroes that are in none of them. */
  private fillAll(): void {
    const heroes = ManageBasis.classes.heroCandidates().map(({ heroData: hero }) => ({
      uid: hero.uid,
      strength: hero.strength,
      front: Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero.id)?.type) === FRONT_ROW,
      guard: hero.job === GUARD_JOB,
    }));
    const isPlaced = (uid: number) => (this.teamData.getGroupIdx(uid) ?? -1) >= 0;
    fillTeams(this.shownTeams, MAX_TEAM_HEROES, heroes, isPlaced, (team, heroUids) => this.setTeam(team, heroUids));
    this.update();
  }

  /** Uses the teams for the battle, if enough of them are ready. Otherwise a message says what is missing. */
  private onConfirm(): void {
    if (this.isForOffice) this.challengeOfficer();
    else if (this.isHunting) this.closeInterface();
    else if (this.teamData.checkTeamNum(true, this.neededTeams) && this.send()) {
      // `closeHandler` is only for a player who closes the window without confirming.
      this.record.closeHandler = null;
      this.closeInterface();
    }
  }

  /** Opens the fight for the city office. Without an office to fight for, the player only arranges his teams. */
  private challengeOfficer(): void {
    const readyTeams = this.teamData.checkOfficerTeam(this.neededTeams, true);
    if (!readyTeams) return;
    const { CityTm, OfficerTm, CityIndex } = this.record;
    if (OfficerTm)
      openPanel(PanelManageIdx.MAP_CITY_OFFICER_BATTLE, { CityTm, OfficerTm, CityIndex, aryGropu: readyTeams });
    this.closeInterface();
  }

  /** Sends the teams for the battle type. Returns true if the window may close. */
  private send(): boolean {
    const { classes } = ManageBasis;
    const teams = this.teamData.tem_MapHero as Record<number, BattleTeam>;
    const text = teamText(teams, this.shownTeams);
    switch (this.type) {
      case BattleType.COMBAT_TYPE_GODOFWAR:
        classes.GodOfWarData.inst.strHeroTeam = text;
        classes.GodOfWarLogic.sendClashEmbattleReq(text);
        return true;
      case BattleType.COMBAT_TYPE_XUNBAO:
        classes.InstanceXBLogic.sendCreTeam(text);
        return true;
      case BattleType.COMBAT_TYPE_DYNASTY_PVE: {
        const hasRoomOnMap = classes.HegemonyScene.inst.createTeamCallback(teams, this.teamData.phantom);
        return hasRoomOnMap;
      }
      default:
        return true;
    }
  }

  /** Revives the fallen heroes of a team, if the player has a revival for each of them. */
  private revive(index: number, info?: PointerInfo): void {
    // The tap must not open the team, too.
    info?.stop();
    const fallenHeroes = this.heroes(index)
      .map((hero) => hero.id)
      .filter((id) => this.isFallen(id));
    if (fallenHeroes.length > this.revivesLeft) prompt(Text.TOO_FEW_REVIVALS);
    else if (fallenHeroes.length)
      ManageBasis.classes.CityLogic.sendCityPosCommon(REQUEST_REVIVE, 0, null, fallenHeroes.join(','));
  }

  private get revivesLeft(): number {
    return ManageBasis.CityData.PlayerPosInfo.recoverTimes;
  }

  private showRevives(): void {
    this.view.getChild('text_desc2').text = TemplateReader.getLanguageById2(Text.REVIVALS_LEFT, this.revivesLeft);
  }

  private ask(question: string, yes: () => void): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { content: question, okHandler: Callback.of(null, yes) });
  }

  /**
   * Called after the player has revived heroes or bought revivals. Other actions of city offices use this reply too.
   */
  private onOfficeReply({ type }: Reply<'ProtoCityPos_CityPosCommonReq'>): void {
    if (type === REQUEST_REVIVE) {
      prompt(REVIVED_TEXT);
      this.update();
      return;
    }
    if (type === REQUEST_BUY_REVIVALS) prompt(Text.BOUGHT);
    if (this.isForOffice) this.showRevives();
  }
}

/** The five teams that the player has saved for city offices. */
function savedOfficerTeams(): Record<number, BattleTeam> {
  const savedTeams = ManageBasis.classes.HeroTeamLogic.inst.m_aryTeam;
  const teams: Record<number, BattleTeam> = {};
  for (let i = 0; i < OFFICE_TEAMS; i++) {
    // Hero uids by position, joined by ",". The key is the number of the battle type, followed by 001, 002 and so on.
    const heroUids = savedTeams?.[1000 * BattleType.COMBAT_TYPE_OFFICER + i + 1];
    teams[i] = { heros: heroUids ? heroUids.split(',').map((uid) => Number(uid) || EMPTY) : [] };
  }
  return teams;
}
