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
import { buyRevivals } from './buyRevivals';
import type { BattleTeam, CommonBattleTeamparam } from './CommonBattleTeamparam';
import { ComSlot } from './ComSlot';
import { EMPTY, emptyTeam, fillTeams, teamText } from './teamFill';
import { showTeamLook } from './teamLook';
import { teamName } from './teamName';

type Slot = UiOf<'Common/Com_Slot_Default'>;

/**
 * Number of teams shown and of teams that must be full, by battle type. For a city office, `needed` is the number of
 * its defending teams instead.
 */
const TEAM_COUNTS: Record<number, [shown: number, needed: number]> = {
  [BattleType.COMBAT_TYPE_XUNBAO]: [3, 1],
  [BattleType.COMBAT_TYPE_DYNASTY_PVE]: [2, 2],
  [BattleType.COMBAT_TYPE_GODOFWAR]: [3, 3],
  [BattleType.COMBAT_TYPE_OFFICER]: [5, 1],
};
const HEROES_PER_TEAM = 5;
const DYNASTY_LOOK = 28;
const REQUEST_REVIVE = 5;
const REQUEST_BUY_REVIVALS = 12;

/** Lets the player arrange his teams for a battle in which he fights with several teams. */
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

  override onDisplay(record: CommonBattleTeamparam): boolean {
    super.onDisplay(record);
    if (record.BatleType === BattleType.COMBAT_TYPE_OFFICER) record.mapHero = savedOfficerTeams();
    if (!record.mapHero) return false;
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

  /** Called when the player closes the window. */
  override closeInterface(): void {
    const { closeHandler } = this.record;
    this.record.closeHandler = null;
    super.closeInterface();
    closeHandler?.run();
  }

  update(): void {
    const { view } = this;
    const [shown] = this.counts;
    const hasTwoTeams = shown === 2;
    const office = this.isOffice;
    view.setPage('c_num', hasTwoTeams);
    const officeData = ManageBasis.CityData;
    if (office) {
      view.setPage('c_state', 2);
      view.setPage('c_rebirth', officeData.CityOfficerDeadHero.length ? 1 : 0);
      this.showRevives();
    } else {
      view.setPage('c_state', this.isHunting);
    }
    view.getChild(hasTwoTeams ? 'lst_team2' : 'lst_team').numItems = shown;
    const ready = office
      ? this.teamData.checkOfficerTeam(this.needed, false)
      : this.teamData.checkTeamNum(false, this.needed);
    view.getChild('btn_complete').setPage('c_ani', office && ready ? 1 : 0);
    if (!office) view.getChild('btn_none').title = TemplateReader.getLanguageById(ready ? 912069 : Text.AUTO);
  }

  private get isOffice(): boolean {
    return this.type === BattleType.COMBAT_TYPE_OFFICER;
  }

  /** Whether a treasure hunt is running. The teams cannot be changed until it is over. */
  private get isHunting(): boolean {
    return this.type === BattleType.COMBAT_TYPE_XUNBAO && !!ManageBasis.classes.InstanceXBLogic.inst.checkIsInFb();
  }

  private get counts(): [number, number] {
    return TEAM_COUNTS[this.type] ?? [3, 3];
  }

  private get needed(): number {
    return this.isOffice ? splitList(this.record.OfficerTm?.npc).length : this.counts[1];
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

  private drawTeam(index: number, cell: UiComponent): void {
    const heroes = this.heroes(index);
    const part = (...names: string[]) => names.map((name) => cell.findChild(name)).find(Boolean)!;
    part('title', 'text_team_name').text = teamName(index);
    part('text_integral', 'text_power').text = ComFunConfig.frameValue2(this.power(index));
    const list = part('lst_hero', 'list_team') as UiList;
    list.itemRenderer = (place, slot) => this.drawHero(heroes[place], slot);
    list.numItems = HEROES_PER_TEAM;
    list.offClick(this, this.edit).onClick(this, this.edit, [index]);
    if (this.isOffice) {
      cell.setPage(
        'c_state',
        heroes.some((hero) => this.isFallen(hero.id)),
      );
      cell.findChild('btn_rebirth')?.offClick(this, this.revive).onClick(this, this.revive, [index]);
    } else if (this.counts[0] === 2) {
      this.drawFormation(index, cell as UiOf<'Common/Com_embattle.lst_team2_item'>);
    }
  }

  private drawHero(hero: ReturnType<CommonBattleTeam['heroes']>[number] | undefined, slot: Slot): void {
    slot.setPage('is_show', hero ? 0 : 1);
    if (!hero) {
      ComSlot.clear(slot);
      slot.setPage('c_dead', 0);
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
    slot.setPage('c_dead', this.isOffice && this.isFallen(hero.id));
  }

  private isFallen(heroId: number): boolean {
    return ManageBasis.CityData.CityOfficer_ISDEAD(heroId);
  }

  /** Shows one of the two teams of the dynasty campaign as it will appear on the map. */
  private drawFormation(index: number, cell: UiOf<'Common/Com_embattle.lst_team2_item'>): void {
    const heroes = this.heroes(index);
    cell.getChild('btn_item1').offClick(this, this.edit).onClick(this, this.edit, [index]);
    cell.setPage('c_state', DYNASTY_LOOK);
    const [heroId, armyId] = TemplateReader.getGameConfig(Setting.DEFAULT_FIGURES).split(':').map(Number);
    const phantom = (this.teamData.phantom[index] ??= {
      pHeroUID: 0,
      pArmyUID: 0,
      phantomShowHeroID: heroId,
      phantomShowArmyID: armyId,
    });
    showTeamLook(
      cell,
      heroes.map((hero) => hero.id),
      phantom.phantomShowHeroID,
      phantom.phantomShowArmyID,
    );
    cell.getChild('btn_swap').offClick(this, this.choosePhantom).onClick(this, this.choosePhantom, [index]);
  }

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

  private edit(index: number): void {
    if (this.isHunting) {
      prompt(Text.TEAMS_ARE_HUNTING);
      return;
    }
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: this.isOffice ? BattleType.COMBAT_TYPE_OFFICER : BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
      aryHero: ManageBasis.classes.heroCandidates(),
      nGroupUID: index,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      hCallback: Callback.of(this, (places: number[], _name: string, team: number) => {
        this.setTeam(team, places);
        this.update();
      }),
    });
  }

  private setTeam(index: number, heros: number[]): void {
    (this.teamData.tem_MapHero as Record<number, BattleTeam>)[index] = { heros };
    this.team(index).power = this.power(index);
  }

  private onAutoOrClear(): void {
    if (!this.teamData.checkTeamNum(false, this.needed)) {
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

  private fillAll(): void {
    const heroes = ManageBasis.classes.heroCandidates().map(({ heroData: hero }) => ({
      uid: hero.uid,
      strength: hero.strength,
      front: Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero.id)?.type) === 1,
      guard: hero.job === GUARD_JOB,
    }));
    const isPlaced = (uid: number) => (this.teamData.getGroupIdx(uid) ?? -1) >= 0;
    fillTeams(this.counts[0], MAX_TEAM_HEROES, heroes, isPlaced, (team, places) => this.setTeam(team, places));
    this.update();
  }

  private onConfirm(): void {
    if (this.isOffice) {
      const ready = this.teamData.checkOfficerTeam(this.needed, true);
      if (!ready) return;
      const { CityTm, OfficerTm, CityIndex } = this.record;
      // Without an office to fight for, the player only arranges the teams.
      if (!OfficerTm) {
        this.closeInterface();
        return;
      }
      openPanel(PanelManageIdx.MAP_CITY_OFFICER_BATTLE, { CityTm, OfficerTm, CityIndex, aryGropu: ready });
      this.closeInterface();
    } else if (this.isHunting) {
      this.closeInterface();
    } else if (this.teamData.checkTeamNum(true, this.needed) && this.send()) {
      this.record.closeHandler = null;
      this.closeInterface();
    }
  }

  /** Sends the teams for the battle type. Returns true if the window may close. */
  private send(): boolean {
    const { classes } = ManageBasis;
    const teams = this.teamData.tem_MapHero as Record<number, BattleTeam>;
    const text = teamText(teams, this.counts[0]);
    switch (this.type) {
      case BattleType.COMBAT_TYPE_GODOFWAR:
        classes.GodOfWarData.inst.strHeroTeam = text;
        classes.GodOfWarLogic.sendClashEmbattleReq(text);
        return true;
      case BattleType.COMBAT_TYPE_XUNBAO:
        classes.InstanceXBLogic.sendCreTeam(text);
        return true;
      case BattleType.COMBAT_TYPE_DYNASTY_PVE:
        return !!classes.HegemonyScene.inst.createTeamCallback(teams, this.teamData.phantom);
      default:
        return true;
    }
  }

  private revive(index: number, info?: PointerInfo): void {
    info?.stop();
    const fallen = this.heroes(index)
      .map((hero) => hero.id)
      .filter((id) => this.isFallen(id));
    if (fallen.length > this.revivesLeft) prompt(Text.TOO_FEW_REVIVALS);
    else if (fallen.length) ManageBasis.classes.CityLogic.sendCityPosCommon(REQUEST_REVIVE, 0, null, fallen.join(','));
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

  private onOfficeReply({ type }: Reply<'ProtoCityPos_CityPosCommonReq'>): void {
    if (type === REQUEST_REVIVE) {
      prompt(1106073);
      this.update();
      return;
    }
    if (type === REQUEST_BUY_REVIVALS) prompt(Text.BOUGHT);
    if (this.isOffice) this.showRevives();
  }
}

/** The five teams that the player has saved for city offices. */
function savedOfficerTeams(): Record<number, BattleTeam> {
  const saved = ManageBasis.classes.HeroTeamLogic.inst.m_aryTeam;
  const teams: Record<number, BattleTeam> = {};
  for (let i = 0; i < HEROES_PER_TEAM; i++) {
    const text = saved?.[1000 * BattleType.COMBAT_TYPE_OFFICER + i + 1];
    teams[i] = {
      heros: text ? text.split(',').map((uid) => Number(uid) || EMPTY) : [],
    };
  }
  return teams;
}
