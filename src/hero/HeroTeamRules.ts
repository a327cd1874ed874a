/*
 * Decides who may join the team being edited, which place he takes, how the candidates are ordered
 * and which team the game would pick. The board is the shared state: six slots, changed in place,
 * and other views of the team such as the placed heroes are derived from it on demand. A hero
 * reaches the board through addToTeam, which asks isUsable, which in turn asks whether another
 * team of the mode holds him. The battle type from m_param steers nearly every choice, so m_param
 * must be set first. Automatic selection follows the order of the candidates, so it depends on how
 * that list was sorted.
 */
import { HeroCityWarState } from '../citywar/HeroCityWarState';
import { HeroState } from '../citywar/HeroState';
import { BattleType } from '../core/BattleType';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import type { RowOf } from '../core/TemplateReader';
import { TemplateReader } from '../core/TemplateReader';
import { InstanceZSXYLogic } from '../pve/InstanceZSXYLogic';
import { TowerData } from '../pve/TowerData';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { teamName } from '../ui/widgets/teamName';
import { BanLogic } from './BanLogic';
import { CommonBattleTeamData } from './CommonBattleTeamData';
import { heroCandidates } from './heroCandidates';
import { HeroData } from './HeroData';
import type { HeroDataClass } from './HeroDataClass';
import { BARRED, EXCLUDED, FREE, HeroTeam_Hero } from './HeroTeam_Hero';
import type { HeroTeamParam } from './HeroTeamParam';
import { LEAST_HEROES, MOST_HEROES, PLACES, teamSize } from './teamRules';

/** Another team of the same mode that holds a hero. */
export interface OtherTeam {
  /**
   * For troop groups the nUID, for the other modes what their team data returns. Callers test for
   * a missing team, not for a falsy index, so 0 counts as a team.
   */
  index: number;
  name: string;
}

const CLOSE_FIGHTER = 1;
/**
 * Orders in which places are searched. A close fighter who finds 0 to 2 taken goes on to 3; the
 * others start at 3 and come round to 0.
 */
const FRONT_FIRST = [0, 1, 2, 3, 4, 5];
const BACK_FIRST = [3, 4, 5, 0, 1, 2];
/** Battles in which a hero may be busy elsewhere. */
const WITH_STATES: readonly number[] = [
  BattleType.COMBAT_TYPE_GCZ,
  BattleType.COMBAT_TYPE_SCZ,
  BattleType.COMBAT_TYPE_LS,
  BattleType.COMBAT_TYPE_GROUPS,
  BattleType.COMBAT_TYPE_TOWER,
  BattleType.COMBAT_TYPE_ZSXY_ZS,
  BattleType.COMBAT_TYPE_OFFICER,
  BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
];
/**
 * Values of FilterIdx. Only SPEED and TROOPS lead to an attribute; POWER has none, so the sort
 * falls through to strength.
 */
const POWER = 0;
const SPEED = 1;
const TROOPS = 2;

const TOWER_TEAM = 106008;

/**
 * Descending strength, then ascending id: 900 against 700 gives -200, so the 900 comes first. The
 * id settles ties, which keeps equal heroes in a fixed order.
 */
const strongest = (a: HeroTeam_Hero, b: HeroTeam_Hero) =>
  b.heroData.strength - a.heroData.strength || a.heroData.id - b.heroData.id;

/** The teams of a mode: which of them holds a hero, and what it is called. */
interface Teams {
  indexOf(hero: HeroDataClass): number | undefined;
  nameOf(index: number): string;
}

const COMMON_TEAMS: Teams = { indexOf: (hero) => CommonBattleTeamData.inst.getGroupIdx(hero.uid), nameOf: teamName };
/**
 * Looked up by hero id, while the common and tower teams go by uid; mixing the two would find the
 * wrong team or none.
 */
const EXPEDITION_TEAMS: Teams = {
  indexOf: (hero) => InstanceZSXYLogic.data.getGroupIdx(hero.id),
  nameOf: (index) => String(TemplateReader.getTemplateById(TemplateReader.FB_WEST_LIST, index)?.name ?? ''),
};
const TOWER_TEAMS: Teams = {
  indexOf: (hero) => TowerData.inst.getGroupIdx(hero.uid),
  nameOf: (index) => TemplateReader.getLanguageById(TOWER_TEAM, index),
};
/**
 * Modes without an entry have no rival teams here, so otherTeam answers null for them. Troop
 * groups are handled separately in otherTeam.
 */
const TEAMS_OF: Record<number, Teams | undefined> = {
  [BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY]: COMMON_TEAMS,
  [BattleType.COMBAT_TYPE_OFFICER]: COMMON_TEAMS,
  [BattleType.COMBAT_TYPE_ZSXY_ZS]: EXPEDITION_TEAMS,
  [BattleType.COMBAT_TYPE_TOWER]: TOWER_TEAMS,
};

/** Who may join a team, where he stands, and what team the game would choose. The window shows it. */
export abstract class HeroTeamRules extends QF_Dialog<'HeroTeam/HeroTeam'> {
  static readonly MAX_POS_VALUE = PLACES;
  static readonly MAX_HERO_VALUE = MOST_HEROES;
  static readonly MIN_HERO_VALUE = LEAST_HEROES;
  /** What the team filter sorts by: power, speed or number of soldiers. */
  static FilterIdx = POWER;

  m_param!: HeroTeamParam;
  /**
   * Null when the battle sets no rules of its own; choosing and checking then skip that step.
   */
  m_banLogic: BanLogic | null = null;
  m_temFormation: RowOf<typeof TemplateReader.FORMATION> | undefined;
  m_nMinHeroValue = 1;
  m_nMaxHeroValue = 5;
  /** Candidates by job; 0 holds all of them. */
  m_mapHeroData = new Map<number, HeroTeam_Hero[]>();
  m_mapHeroPotential = new Map<number, number>();
  /**
   * Country that fillTeam is limited to; 0 lets in heroes of all countries.
   */
  m_nListCountIdx = 0;
  /**
   * Hero ids in the order of their places, written by updateRecommendTeam. The warnings on saving
   * measure the player's team against it.
   */
  m_aryRecommendTeam: number[] = [];
  /** Who stands on each of the six places. */
  protected readonly board: (HeroDataClass | null)[] = [null, null, null, null, null, null];

  static readonly getHeroList = heroCandidates;

  protected get type(): number {
    return Number(this.m_param.nFormationID);
  }

  /**
   * Before the map is filled this is a new empty array on each call, so additions to it would be
   * lost.
   */
  protected get candidates(): HeroTeam_Hero[] {
    return this.m_mapHeroData.get(0) ?? [];
  }

  protected candidateOf(heroId: number): HeroTeam_Hero | undefined {
    return this.candidates.find((candidate) => candidate.heroData.id === heroId);
  }

  /**
   * Gives -1 for a hero who is not on the board.
   */
  protected placeOf(heroId: number): number {
    return this.board.findIndex((hero) => hero?.id === heroId);
  }

  /**
   * Closes the gaps, so an index here is not a place: [null, A, null, B] becomes [A, B].
   */
  protected get placed(): HeroDataClass[] {
    return this.board.filter((hero) => hero !== null);
  }

  isUseState(): boolean {
    return WITH_STATES.includes(this.type);
  }

  /** The team other than the edited one that holds the hero. */
  protected otherTeam(hero: HeroDataClass): OtherTeam | null {
    // Troop groups know their heroes through PlayerGroupsData and are told apart by nUID. A hero
    // of the edited group itself counts as free.
    if (this.type === BattleType.COMBAT_TYPE_GROUPS) {
      const group = ManageBasis.PlayerGroupsData?.getGroups(hero.id);
      return group && group.nUID !== Number(this.m_param.nGroupUID) ? { index: group.nUID, name: group.strName } : null;
    }
    const teams = TEAMS_OF[this.type];
    const index = teams && this.otherIndex(teams, hero);
    return index === undefined ? null : { index, name: teams!.nameOf(index) };
  }

  /**
   * Drops the edited team, so its own heroes don't count as taken. Without a nGroupUID the number
   * is NaN, which equals no index, and then every team that holds the hero counts as another one.
   */
  private otherIndex(teams: Teams, hero: HeroDataClass): number | undefined {
    const index = teams.indexOf(hero);
    return index === Number(this.m_param.nGroupUID) ? undefined : index;
  }

  isUsable(candidate: HeroTeam_Hero): boolean {
    if (candidate.nForbiddenType > FREE || this.otherTeam(candidate.heroData)) return false;
    // Only candidates with nHeroHpPer 0 go on to the checks of their group. Outside the
    // WITH_STATES battles they are refused at once.
    if (candidate.nHeroHpPer !== 0) return true;
    if (!this.isUseState()) return false;
    const group = ManageBasis.PlayerGroupsData?.getGroups(candidate.heroData.id);
    const fightsHere =
      group?.nState === HeroState.CITY_WAR &&
      group.getCityID() === this.m_param.nCityID &&
      group.nStateSecond === HeroCityWarState.NORMAL;
    // With nHeroHpPer 0, a hero without a group is usable; one with a group is not if the group is
    // in state NORMAL, or in the war for this very city with second state NORMAL.
    return !group || (group.nState !== HeroState.NORMAL && !fightsHere);
  }

  parseHeroNum(battleType: number): { min: number; max: number } {
    const formation = TemplateReader.getTemplateById(TemplateReader.FORMATION, battleType);
    // The formation table decides first. Without a row, minimum and maximum are the same: a
    // nSpecifiedHeroValue of 3 asks for exactly three heroes, and a missing or zero one for
    // MOST_HEROES.
    if (formation) return teamSize(Number(formation.num));
    const exact = this.m_param.nSpecifiedHeroValue > 0 ? this.m_param.nSpecifiedHeroValue : MOST_HEROES;
    return { min: exact, max: exact };
  }

  /** Close fighters take the front first. With a place given, it replaces who stands there. */
  addToTeam(heroId: number, place = -1): boolean {
    const candidate = this.candidateOf(heroId);
    // Callers offer heroes without checking them first and rely on this refusal: unknown or
    // unusable heroes, those already placed and those beyond the maximum leave the board as it
    // was.
    if (
      !candidate ||
      !this.isUsable(candidate) ||
      this.placeOf(heroId) >= 0 ||
      this.placed.length >= this.m_nMaxHeroValue
    )
      return false;
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!row) return false;
    // The player's own record goes first; a candidate whom he does not have in HeroData brings his
    // own data along.
    const hero = HeroData.getHeroById(heroId) ?? candidate.heroData;
    if (place >= 0) {
      this.board[place] = hero;
      return false;
    }
    const free = (Number(row.type) === CLOSE_FIGHTER ? FRONT_FIRST : BACK_FIRST).find((at) => !this.board[at]);
    if (free === undefined) return false;
    this.board[free] = hero;
    return true;
  }

  /**
   * Empties the same array instead of replacing it, so whoever needs the old team must copy it
   * before.
   */
  protected clearBoard(): void {
    this.board.fill(null);
  }

  // The order of the list

  onSortHero(list: HeroTeam_Hero[]): void {
    list.sort((a, b) => this.compare(a, b));
  }

  private compare(a: HeroTeam_Hero, b: HeroTeam_Hero): number {
    switch (this.type) {
      case BattleType.COMBAT_TYPE_GROUPS:
        return this.sortHeroGroup(a, b);
      case BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY:
      case BattleType.COMBAT_TYPE_OFFICER:
        return this.sortHeroCommonBattleTeam(a, b);
      case BattleType.COMBAT_TYPE_ZSXY_ZS:
        return this.sortHeroZSXYZSTeam(a, b);
      case BattleType.COMBAT_TYPE_TOWER:
        return this.sortHeroTowerTeam(a, b);
      // The busy battles left for sortHeroEx are GCZ, SCZ and LS; the others of WITH_STATES have a
      // case above.
      default:
        return this.isUseState() ? this.sortHeroEx(a, b) : this.sortHero(a, b);
    }
  }

  /** Free heroes first, then the strongest. */
  sortHero(a: HeroTeam_Hero, b: HeroTeam_Hero): number {
    return rankOf(a) - rankOf(b) || strongest(a, b);
  }

  sortHeroCommonBattleTeam(a: HeroTeam_Hero, b: HeroTeam_Hero): number {
    return this.byTeam(COMMON_TEAMS, a, b);
  }

  sortHeroZSXYZSTeam(a: HeroTeam_Hero, b: HeroTeam_Hero): number {
    return this.byTeam(EXPEDITION_TEAMS, a, b);
  }

  sortHeroTowerTeam(a: HeroTeam_Hero, b: HeroTeam_Hero): number {
    return this.byTeam(TOWER_TEAMS, a, b);
  }

  /** Free heroes before those of other teams. */
  private byTeam(teams: Teams, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
    // A hero of no other team gets -1, which puts him before team 0: -1 - 0 is negative. Heroes of
    // the same team are then sorted by strength.
    const [one = -1, two = -1] = [a, b].map(({ heroData }) => this.otherIndex(teams, heroData));
    return one - two || strongest(a, b);
  }

  sortHeroGroup(a: HeroTeam_Hero, b: HeroTeam_Hero): number {
    const [one, two] = [this.otherTeam(a.heroData), this.otherTeam(b.heroData)];
    // Heroes of two different groups go by nUID. The next line puts a free hero before a taken
    // one, so the chosen filter only decides between two free heroes or two of the same group.
    if (one && two && one.index !== two.index) return one.index - two.index;
    if (!one !== !two) return Number(!!one) - Number(!!two);
    const key = { [SPEED]: GameDataConfig.PROPENTY_S_TYPE_PSPD, [TROOPS]: GameDataConfig.PROPENTY_S_TYPE_PCOUNT }[
      HeroTeamRules.FilterIdx
    ];
    const by = key ? (b.heroData.attributes[key] ?? 0) - (a.heroData.attributes[key] ?? 0) : 0;
    return by || strongest(a, b);
  }

  /**
   * Each test settles the order only if the two heroes differ in it, so the sequence sets the
   * priority: barred state, group state, city, state within the war, then strength.
   */
  sortHeroEx(a: HeroTeam_Hero, b: HeroTeam_Hero): number {
    if (a.nForbiddenType !== b.nForbiddenType) return rankOf(a) - rankOf(b);
    const groups = ManageBasis.PlayerGroupsData;
    const [one, two] = [groups?.getGroups(a.heroData.id), groups?.getGroups(b.heroData.id)];
    if (!one || !two) return strongest(a, b);
    const here = (group: typeof one, candidate: HeroTeam_Hero) => group.getCityID() === candidate.nCityID;
    const free = (group: typeof one, candidate: HeroTeam_Hero) =>
      group.nState === HeroState.NORMAL ||
      (group.nState === HeroState.CITY_WAR && here(group, candidate) && group.nStateSecond === HeroCityWarState.NORMAL);
    // Differing states don't matter if both groups are free to fight: a NORMAL group and one
    // standing ready in the candidate's city compare by strength.
    if (one.nState !== two.nState) return free(one, a) && free(two, b) ? strongest(a, b) : one.nState - two.nState;
    if (one.nState !== HeroState.CITY_WAR) return strongest(a, b);
    if (one.getCityID() !== two.getCityID()) {
      // The operands are swapped so that a group in its candidate's city comes first: one here and
      // two elsewhere gives 0 - 1 = -1. If both or neither are there, the lower city id leads.
      return Number(here(two, b)) - Number(here(one, a)) || one.getCityID() - two.getCityID();
    }
    const order = [HeroCityWarState.NORMAL, HeroCityWarState.COMBAT, HeroCityWarState.DEAD];
    if (one.nStateSecond !== two.nStateSecond) return order.indexOf(one.nStateSecond) - order.indexOf(two.nStateSecond);
    // Dead teams that have used up their rebirths go behind the others of the same state.
    const spent = (candidate: HeroTeam_Hero) =>
      Number(candidate.isTeamDead() && candidate.nRebirthValue >= candidate.nMaxRebirthValue);
    return spent(a) - spent(b) || strongest(a, b);
  }

  // Teams that the game chooses

  /** Puts the best heroes on the empty board, as the rules of the battle ask. */
  private choose(candidates: readonly HeroTeam_Hero[], skip: (heroId: number) => boolean = () => false): void {
    // Expects an empty board, which both callers see to. The picks of the battle rules go first,
    // then the usable candidates fill up in list order; addToTeam turns away those already placed.
    const rules = this.m_banLogic;
    const usable = candidates.filter((candidate) => this.isUsable(candidate) && !skip(candidate.heroData.id));
    if (rules) for (const id of rules.autoTeam(usable, this.m_mapHeroPotential)) this.addToTeam(id);
    for (const {
      heroData: { id },
    } of usable) {
      if (this.placed.length >= this.m_nMaxHeroValue) break;
      // Goes on instead of stopping, because a later hero may still fit the rules where this one
      // does not.
      if (rules && !rules.checkTeam([...this.placed.map((hero) => hero.id), id], this.m_mapHeroPotential)) continue;
      this.addToTeam(id);
    }
  }

  updateRecommendTeam(): void {
    // Borrows the real board to work out the recommendation, then puts the player's team back
    // place by place. The copy is needed because clearBoard empties the array itself.
    const shown = [...this.board];
    this.clearBoard();
    this.choose(this.candidates);
    this.m_aryRecommendTeam = this.placed.map((hero) => hero.id);
    shown.forEach((hero, place) => (this.board[place] = hero));
  }

  protected fillTeam(): void {
    const country = this.m_nListCountIdx;
    const chosen = this.candidates.filter(({ heroData }) => !country || Number(heroData.country) === country);
    this.clearBoard();
    // Dead officers are left out. In other battles this stays undefined, and choose falls back to
    // its default of skipping nobody.
    const fallen =
      this.type === BattleType.COMBAT_TYPE_OFFICER
        ? (id: number) => ManageBasis.CityData.CityOfficer_ISDEAD(id)
        : undefined;
    this.choose(chosen, fallen);
    // Legion tasks are topped up to nSpecifiedHeroValue without asking the battle rules again;
    // addToTeam still checks usability, duplicates and the maximum.
    if (!this.m_banLogic || this.type !== BattleType.COMBAT_TYPE_LEGION_TASK) return;
    for (const { heroData } of chosen)
      if (this.placed.length < this.m_param.nSpecifiedHeroValue) this.addToTeam(heroData.id);
  }
}

/**
 * Lower sorts first: excluded heroes come after free ones and barred heroes last, whatever the
 * numeric values of the constants are.
 */
function rankOf({ nForbiddenType }: HeroTeam_Hero): number {
  return nForbiddenType === EXCLUDED ? 1 : nForbiddenType === BARRED ? 2 : 0;
}
