/*
 * Checks how teams are judged, proposed, placed on the board and saved, with seven heroes and
 * small tables in place of the full game. The managers are installed once and read the variables
 * at the top of the module, so a test sets up its case by changing the player, the fallen heroes
 * or the troop groups. A small team window without a real view joins the candidates, the rules and
 * the board, and saving then leaves its traces in the recorded prompts and requests. The state is
 * rebuilt before each test, because the data stores are shared by the whole module.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { startHeadless } from '../../engine/testing/headless';
import { TowerData } from '../../pve/tower/TowerData';
import { Proto } from '../../proto/Proto';
import { newTeam } from '../../pve/tower/towerTeams';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { BanLogic } from './BanLogic';
import { admits } from './banRules';
import { CommonBattleTeamData } from './CommonBattleTeamData';
import { heroCandidates } from './heroCandidates';
import { HeroData } from '../heroes/HeroData';
import { HeroDataClass } from '../heroes/HeroDataClass';
import type { HeroTeam_Hero } from './HeroTeam_Hero';
import { HeroTeamLogic } from './HeroTeamLogic';
import { HeroTeamParam } from './HeroTeamParam';
import { addToTeam, fillTeam, parseHeroNum, takeLineUp, updateRecommendTeam } from './teamChoice';
import { candidatesOf, emptyBoard } from './teamDraft';
import { onSortHero } from './teamOrder';
import { eventHeroTeamUpdate, HeroTeam_SaveParam, onClickSave, type TeamWindow } from './teamSaving';
import { WorldMapData } from '../../worldmap/WorldMapData';
import '../../player/testing/player';
import { isShowPowerMB } from './teamChecks';

Object.assign(ManageBasis.classes, { WorldMapData });

const {
  COMBAT_TYPE_ZX,
  COMBAT_TYPE_YXZ,
  COMBAT_TYPE_GCZ,
  COMBAT_TYPE_GROUPS,
  COMBAT_TYPE_LEGION_TASK,
  COMBAT_TYPE_OFFICER,
  COMBAT_TYPE_TOWER,
  COMBAT_TYPE_ESCORT,
  COMBAT_TYPE_JJC,
  COMBAT_TYPE_JJCDEF,
} = BattleType;
/** Country, job and strength; jobs 1 and 3 fight in front. */
const HEROES: [id: number, country: number, job: number, strength: number][] = [
  [1, 1, 1, 800],
  [2, 1, 2, 700],
  [3, 2, 1, 600],
  [4, 2, 2, 500],
  [5, 3, 1, 900],
  [6, 3, 2, 400],
  [7, 1, 3, 300],
];
/**
 * Used both in the language table and in the expectations, so the two cannot differ.
 */
const FREE_TROOPS = 'free troops';
const prompts: string[] = [];
/** The last panel that was opened, with its record. */
let opened: { id: number; cancelHandler?: Callback } = { id: 0 };
/** Teams in save requests. */
const sent: [type: number, team: string][] = [];
/**
 * The managers hold this very object, so tests change its fields and must not replace it. Level
 * and food are reset before each test.
 */
const player = { lv: 30, armyFood: 100, vipLv: 0 };
let fallen: number[] = [];
/**
 * The key is the template id of a hero, the value the troop group he belongs to. The functions of
 * the group manager read this variable at the time of the call, so a test can assign a new object.
 */
let groups: Record<number, { nUID: number; nState: number; nStateSecond: number; getCityID(): number }> = {};

beforeAll(() => {
  startHeadless();
  // The values of a row follow the order of the names in `key`. Battle types without a row in
  // Formation, such as the escort, are used on purpose: their teams have neither a saved flag nor
  // a number of heroes from the table.
  TemplateReader.useTables({
    Hero: {
      key: ['id', 'name', 'country', 'job', 'sex', 'potential', 'type'],
      data: HEROES.map(([id, country, job]) => [id, `H${id}`, country, job, 1, 3, job === 2 ? 2 : 1]),
    },
    HeroQuality: {
      key: ['id', 'prop'],
      data: [
        [52, ''],
        [54, ''],
      ],
    },
    Army: { key: ['id', 'country', 'job', 'quality'], data: [[101, 1, 2, 4]] },
    HeroStar: {
      key: ['id', 'Method'],
      data: [
        [3, 0],
        [5, 2000],
      ],
    },
    Formation: {
      key: ['id', 'save', 'num'],
      data: [
        [COMBAT_TYPE_ZX, 1, -1],
        [COMBAT_TYPE_GCZ, 0, -1],
        [COMBAT_TYPE_GROUPS, 0, -1],
        [COMBAT_TYPE_OFFICER, 1, -1],
        [COMBAT_TYPE_TOWER, 1, 3],
        [COMBAT_TYPE_JJC, 1, -1],
        [COMBAT_TYPE_JJCDEF, 1, -1],
      ],
    },
    Language: {
      key: ['id', 'name'],
      data: [
        [912060, 'Team 2'],
        [912092, '{s1} lacks heroes'],
        [503095, 'more teams'],
        [1106084, 'too many fell'],
        [106008, 'Tower {s1}'],
        [108214, 'nobody'],
        [105363, '{s1} of {s2}'],
        [700, 'against the rules'],
        [201213, FREE_TROOPS],
        [105635, 'more fit in'],
        [105640, 'stronger heroes wait'],
        [105641, 'a strong enemy'],
        [105291, 'Group'],
      ],
    },
    GameConfig: { key: ['id', 'data'], data: [[701019, '0.5']] },
  });
  Object.assign(ManageBasis, {
    CityData: { CityOfficer_ISDEAD: (id: number) => fallen.includes(id) },
    PlayerGroupsData: {
      getGroups: (id: number) => groups[id] ?? null,
      // A hero without a troop group has state 0.
      getHeroState: (id: number) => groups[id]?.nState ?? 0,
      getGroupsArray: () => Object.values(groups),
      getGroupsByUID: (uid: number) => Object.values(groups).find((one) => one.nUID === uid),
    },
    CharData: player,
    SceneManage: { CurrSceneID: -1 },
    PanelManage: {
      getPanelUIParam: () => ({}),
      // A prompt is recorded by its text; a panel without a text is recorded by its name in the
      // enum. The lack of food therefore shows up as COMMON_ITEM_ACCESSPOPUP.
      showPanel: (id: number, record: { des?: string; content?: string }) => {
        // Keeps the handlers of the panel, so that a test can answer the prompt by running
        // `cancelHandler`.
        opened = { id, ...record };
        prompts.push(record.des ?? record.content ?? PanelManageIdx[id]);
        return true;
      },
    },
    GameSocket: {
      sendMsg: (code: number, { type, heroStr }: { type: number; heroStr: string }) => {
        // Other requests are reported to `Requests` as well, but do not appear among the saved
        // teams.
        if (code === Proto.API.ProtoCampaign_CampaignBatsetupReq) sent.push([type, heroStr]);
        Requests._sent(code, sent.length);
        return true;
      },
    },
  });
  vi.spyOn(QF_SoundManager, 'playOtherSound').mockReturnValue(undefined);
  // One hero needs 20 food, so a single hero is refused with 19 and admitted with 20.
  vi.spyOn(HeroData, 'getCombatNeedFood').mockImplementation((heroes) => 20 * heroes);
  vi.spyOn(HeroData, 'getOtherPower').mockReturnValue(0);
});

beforeEach(() => {
  HeroData.clearData();
  for (const [id, country, job, strength] of HEROES) {
    // The uid is 10 more than the template id. Saved teams are texts of uids while the board and
    // the rules use ids, so a mix-up of the two would show: '11' means hero 1. Hero 1 is also the
    // one hero with five stars.
    HeroData.getHero()[id] = Object.assign(new HeroDataClass(), {
      id,
      uid: 10 + id,
      country,
      job,
      strength,
      potential: 3,
      star: id === 1 ? 5 : 3,
    });
  }
  // The arrays are emptied in place, because the installed managers keep adding to these same
  // arrays.
  prompts.length = sent.length = 0;
  Object.assign(player, { lv: 30, armyFood: 100 });
  SysGameConfig.GUIDE_ONGOING = false;
  Requests.clearData();
  fallen = [];
  groups = {};
  CommonBattleTeamData.inst.tem_MapHero = {};
  TowerData.inst.selfTeam = [];
});

describe('rules for teams', () => {
  // A semicolon separates groups of conditions, and a bar joins conditions that one hero must meet
  // together. For 'job:include:1|herostar:gte:5;heronum:lte:3', hero 1 has job 1 and five stars,
  // and the team 1, 2, 4 has three heroes, so it passes. Heroes 2 and 3 fail, as hero 3 has the
  // job but three stars. After 'reverse', a hero who meets a whole group spoils the team, but a
  // limit on the number of heroes keeps its normal meaning. An unknown kind of condition such as
  // 'charm' refuses the team.
  it.each<[string, number[], boolean]>([
    ['country:include:1,2', [1, 2], false],
    ['country:include:1,2', [1, 3], true],
    ['country:exclude:3', [1, 5], false],
    ['country:exclude:3', [], true],
    ['job:include:1|herostar:gte:5;heronum:lte:3', [1, 2, 4], true],
    ['job:include:1|herostar:gte:5;heronum:lte:3', [2, 3], false],
    ['job:include:1|herostar:gte:5;heronum:lte:3', [1, 2, 3, 4], false],
    ['hero:include:1|heronum:gte:2', [1, 2], false],
    ['herostar:gte:5', [2, 3], false],
    ['job:include:2|heronum:eq:2', [2, 4, 1], true],
    ['job:include:2|heronum:eq:2', [2, 4, 6], false],
    ['potential:include:5|country:include:1', [2, 1], true],
    ['potential:include:5|country:include:1', [4, 1], false],
    ['potential:exclude:5', [2], false],
    ['reverse;country:include:1|job:include:2', [2, 1], false],
    ['reverse;country:include:1|job:include:2', [1, 4], true],
    ['reverse;potential:include:3', [2], true],
    ['reverse;heronum:lte:2', [1, 2], true],
    ['reverse;heronum:lte:2', [1, 2, 3], false],
    ['charm:include:1', [1], false],
  ])('rule "%s" allows team %j: %s', (text, team, admitted) => {
    // These grades replace the potential of 3 from the hero data. With them hero 2 meets
    // 'potential:include:5' and fails 'potential:exclude:5'.
    const grades = new Map([
      [2, 5],
      [4, 5],
    ]);
    // The 0 stands for an empty place and must not count as a hero; otherwise 'heronum:lte:3'
    // would refuse the team 1, 2, 4.
    expect(new BanLogic(text).checkTeam([...team, 0], grades)).toBe(admitted);
    // The function for the server gets the table row, the grade and the player's own hero passed
    // in, and must come to the same verdict as the class that the window uses.
    const judge = (id: number) => ({
      row: TemplateReader.getTemplateById(TemplateReader.HERO, id),
      grade: grades.get(id) ?? 3,
      own: HeroData.getHeroById(id),
    });
    expect(admits(text, team.map(judge)), 'for the server').toBe(admitted);
  });

  it('return the condition that fails, "include" last, and check a single unit against every group', () => {
    const [group] = new BanLogic('job:include:1|herostar:gte:5|country:exclude:3').aryBanData;
    // Hero 4 fails both the job and the stars, and the answer is 'gte', not 'include'. Hero 5
    // fails the stars and the country, and gives 'gte' too.
    expect([1, 4, 5, 2].map((id) => group.isCondition(id))).toEqual(['', 'gte', 'gte', 'gte']);
    // Hero 1 alone met the whole group, so the count is 1. A group without a `heronum` condition
    // asks for at least one such hero.
    expect([group.includeValue, group.banNumber]).toEqual([1, { limit: 'gte', value: 1 }]);
    // One unit cannot come from countries 1 and 2 at once, so a rule that wants both refuses it.
    expect(new BanLogic('country:include:1,2').banIsOk({ id: 1, potential: 3 })).toBe(false);
    // Id 101 exists in the Army table and not in the Hero table, so the second argument has to
    // switch the lookup to troop types.
    expect(new BanLogic('quality:include:4|job:exclude:1').banIsOk({ id: 101, potential: 0 }, 2)).toBe(true);
  });

  it('count the units that meet a group, without refusing any unit', () => {
    const rules = new BanLogic('job:include:2|heronum:gte:4;country:exclude:1');
    // The last argument turns the check into a mere count. Two heroes of job 2 are fewer than
    // four, and heroes 1 and 2 come from the excluded country, yet the answer is true and the
    // count can be read from the group.
    expect(rules.checkTeam([2, 4, 1], null, false, true)).toBe(true);
    expect(rules.aryBanData[0].includeValue).toBe(2);
  });

  // Heroes who are added just to reach a number come in the order of the candidates:
  // 'job:include:2;heronum:eq:3' adds 1 and 3 to hero 2, although hero 5 is stronger. Groups must
  // also fit together: in the rule with two `heronum:eq` limits, country 2 has only heroes 3 and
  // 4, so hero 4 has to be the single one of job 2, and the stronger hero 2 is passed over.
  it.each<[string, number[]]>([
    // Heroes who meet the most groups come first, then the strongest.
    ['country:include:1;job:include:2', [2]],
    ['country:exclude:3', [1, 2, 3, 4, 7]],
    ['country:exclude:3;job:include:2;job:include:3', [2, 7, 4, 1, 3]],
    ['job:include:1;job:include:2;job:include:3;heronum:lte:3', [5, 2, 7]],
    ['job:include:1;heronum:lte:3', [5]],
    ['job:include:2;heronum:eq:3', [2, 1, 3]],
    ['heronum:gte:2', [1, 2]],
    ['job:include:2|heronum:eq:1;country:include:2|heronum:eq:2', [4, 3]],
    ['reverse;country:include:3|job:include:1', [1]],
  ])('rule "%s" chooses team %j', (text, team) => {
    const candidates = heroCandidates();
    const rules = new BanLogic(text);
    const chosen = rules.autoTeam(candidates).slice(0, 5);
    expect(chosen).toEqual(team);
    expect(rules.checkTeam(chosen)).toBe(true);
  });

  it('add up the bonuses for the conditions of a post', () => {
    const unit = { id: 1, potential: 3, star: 5 };
    // `aryCondition` holds the indexes of the conditions that the unit meets. The empty texts at 0
    // and 2 are skipped, so index 1 remains.
    expect(BanLogic.checkBanCondition(['', 'job:include:1', ''], [0, 3000, 0], unit)).toEqual({
      aryCondition: [1],
      countNum: 1,
      basePercent: 156,
    });
    // Without a unit the result has three zeros, however many conditions are passed.
    expect(BanLogic.checkBanCondition(['job:include:1'], [3000], null)).toEqual({
      aryCondition: [0, 0, 0],
      countNum: 0,
      basePercent: 0,
    });
  });
});

/** The logic of the team window without its view. */
class Team implements TeamWindow {
  readonly m_param: HeroTeamParam;
  readonly m_banLogic: BanLogic | null;
  readonly m_temFormation: object | undefined;
  readonly m_nMinHeroValue: number;
  readonly m_nMaxHeroValue: number;
  readonly m_mapHeroData: ReadonlyMap<number, HeroTeam_Hero[]>;
  readonly m_mapHeroPotential: Map<number, number>;
  /**
   * Index of the chosen country, 0 for all countries.
   */
  m_nListCountIdx = 0;
  m_aryRecommendTeam: number[] = [];
  readonly m_saveParam = new HeroTeam_SaveParam();
  readonly filter = 0;
  readonly panelID = 1;
  readonly board = emptyBoard();
  readonly view: TeamWindow['view'];
  readonly closeInterface = vi.fn();

  constructor(type: number, fields: Partial<HeroTeamParam> = {}) {
    // The functions below receive this object before it is complete, so the parameters, the rules
    // and the table row are set first, and the candidates are sorted after that.
    this.m_param = Object.assign(new HeroTeamParam(), { nFormationID: type, ...fields });
    this.m_banLogic = fields.strBan ? new BanLogic(fields.strBan) : null;
    this.m_temFormation = TemplateReader.getTemplateById(TemplateReader.FORMATION, type);
    ({ min: this.m_nMinHeroValue, max: this.m_nMaxHeroValue } = parseHeroNum(this, type));
    const children: Record<string, object> = {};
    this.view = {
      // A child is created when it is first asked for and returned again later, so a text that a
      // test writes is the one the save button reads.
      getChild: (name: string) => (children[name] ??= { text: '', localToStage: () => ({ x: 0, y: 0 }) }),
    } as never;
    const list = this.m_param.aryHero ?? heroCandidates(fields.strBan);
    // Must happen before the sorting: in a city war the order depends on whether a hero's troop
    // group is in this city.
    for (const candidate of list) candidate.nCityID = this.m_param.nCityID;
    // Sorts the list in place; the map below takes over the same array.
    onSortHero(this, list);
    this.m_mapHeroData = new Map([[0, list]]);
    this.m_mapHeroPotential = new Map(list.map(({ heroData }) => [heroData.id, heroData.potential]));
  }

  get order(): number[] {
    return candidatesOf(this).map(({ heroData }) => heroData.id);
  }

  /**
   * Six places, the front row first, with 0 for an empty place.
   */
  get places(): number[] {
    return this.board.map((hero) => hero?.id ?? 0);
  }

  recommended(): number[] {
    updateRecommendTeam(this);
    return this.m_aryRecommendTeam;
  }

  auto(country = 0): number[] {
    this.m_nListCountIdx = country;
    fillTeam(this);
    return this.places;
  }

  /**
   * The heroes join one after another, so the answer for an id depends on those before it.
   */
  put(...ids: number[]): boolean[] {
    return ids.map((id) => addToTeam(this, id));
  }
}

const group = (nUID: number, nState: HeroState, city = 0, nStateSecond = HeroCityWarState.NORMAL) => ({
  nUID,
  nState,
  nStateSecond,
  strName: `G${nUID}`,
  getCityID: () => city,
});

describe('candidates', () => {
  it('are forbidden by the rules before they are excluded, without changes to the heroes themselves', () => {
    const kinds = (keep: boolean) =>
      heroCandidates('country:exclude:3', ['15', '11'], keep).map((one) => [one.heroData.id, one.nForbiddenType]);
    // The second value is 1 for a hero whom the rules forbid and 2 for one who is excluded by his
    // uid. Hero 5 is both and gets 1. Without `keep`, only heroes with 2 are dropped, so hero 5
    // stays and hero 1 goes.
    expect(kinds(true)).toEqual([
      [1, 2],
      [2, 0],
      [3, 0],
      [4, 0],
      [5, 1],
      [6, 1],
      [7, 0],
    ]);
    expect(kinds(false).map(([id]) => id)).toEqual([2, 3, 4, 5, 6, 7]);
    expect(HeroData.getHeroById(5)!.isForbidden).toBeUndefined();
    expect(heroCandidates()[0].heroData).toBe(HeroData.getHeroById(1));
  });

  it('of other teams come last and cannot join', () => {
    TowerData.inst.selfTeam = [
      newTeam({ index: 2, heroStr: '15,-1,-1,-1,-1,-1' }),
      newTeam({ index: 4, heroStr: '11,-1,-1,-1,-1,-1' }),
      newTeam({ index: 3, heroStr: '-1,12,-1,-1,-1,-1' }),
    ];
    const team = new Team(COMBAT_TYPE_TOWER, { nGroupUID: 2 });
    // Team 2 is the edited one, so its hero 5 counts as free. Heroes 2 and 1 belong to teams 3 and
    // 4 and follow in the order of these teams, although hero 1 is stronger.
    expect(team.order).toEqual([5, 3, 4, 6, 7, 2, 1]);
    expect(team.put(5, 1)).toEqual([true, false]);
    // The uids occur both as texts and as numbers here, and both must be recognised. The edited
    // team is the one at index 1.
    CommonBattleTeamData.inst.tem_MapHero = { 0: { heros: ['15'] }, 1: { heros: [11, -1] } };
    expect(new Team(COMBAT_TYPE_OFFICER, { nGroupUID: 1 }).order).toEqual([1, 2, 3, 4, 6, 7, 5]);
    groups = { 1: group(8, HeroState.NORMAL), 5: group(9, HeroState.NORMAL) };
    expect(new Team(COMBAT_TYPE_GROUPS, { nGroupUID: 9 }).order).toEqual([5, 2, 3, 4, 6, 7, 1]);
  });

  it('in a city war are sorted by the state of their troop groups', () => {
    groups = {
      1: group(1, HeroState.RMAP),
      2: group(2, HeroState.CITY_WAR, 7, HeroCityWarState.DEAD),
      3: group(3, HeroState.CITY_WAR, 7, HeroCityWarState.COMBAT),
      4: group(4, HeroState.CITY_WAR, 7),
      5: group(5, HeroState.CITY_WAR, 6),
      6: group(6, HeroState.NORMAL),
      7: group(7, HeroState.NORMAL),
    };
    const team = new Team(COMBAT_TYPE_GCZ, { nCityID: 7 });
    // First come the hero waiting in city 7 and those at rest (4, 6, 7), then the one in combat
    // (3), the defeated one (2), the one in another city (5) and last the one on the map (1).
    expect(team.order).toEqual([4, 6, 7, 3, 2, 5, 1]);
    // An escort ignores the troop groups, so hero 3 comes first despite his combat. The excluded
    // hero 5 stands after the free heroes but before those whom the rules forbid.
    expect(new Team(COMBAT_TYPE_ESCORT, { aryHero: heroCandidates('country:exclude:1', ['15']) }).order).toEqual([
      3, 4, 6, 5, 1, 2, 7,
    ]);
  });

  it('without hit points can join only if their troop group may have been revived', () => {
    const wounded = (type: number) => {
      const aryHero = heroCandidates();
      // The first candidate is hero 1, as the candidates come in the order of their ids.
      aryHero[0].nHeroHpPer = 0;
      return new Team(type, { aryHero, nCityID: 7 }).put(1)[0];
    };
    // Outside a city war, no hit points means no entry. In a city war, a hero without a troop
    // group is let in, one whose group stands undefeated in the city is not, and one whose group
    // is defeated is let in again.
    expect([wounded(COMBAT_TYPE_ZX), wounded(COMBAT_TYPE_GCZ)]).toEqual([false, true]);
    groups = { 1: group(1, HeroState.CITY_WAR, 7) };
    expect(wounded(COMBAT_TYPE_GCZ)).toBe(false);
    groups = { 1: group(1, HeroState.CITY_WAR, 7, HeroCityWarState.DEAD) };
    expect(wounded(COMBAT_TYPE_GCZ)).toBe(true);
  });
});

describe('the board', () => {
  it('has close fighters in front, no hero twice, and at most five heroes', () => {
    const team = new Team(COMBAT_TYPE_ZX);
    // Hero 1 is refused the second time, and 99 is no hero of the player. Hero 3 is the fifth to
    // join, so hero 5 is refused although place 2 in front is still empty.
    expect(team.put(2, 1, 4, 6, 1, 99, 3, 5)).toEqual([true, true, true, true, false, false, true, false]);
    expect(team.places).toEqual([1, 3, 0, 2, 4, 6]);
  });

  // The table asks for 3 heroes in the tower, which outweighs the 2 of the parameter. An escort
  // takes exactly the required number, or 5 if none is given.
  it.each([
    [COMBAT_TYPE_ZX, -1, 1, 5],
    [COMBAT_TYPE_TOWER, 2, 3, 5],
    [COMBAT_TYPE_ESCORT, 4, 4, 4],
    [COMBAT_TYPE_ESCORT, -1, 5, 5],
  ])('of battle type %i with %i required heroes takes %i to %i heroes', (type, nSpecifiedHeroValue, min, max) => {
    expect(parseHeroNum(new Team(type, { nSpecifiedHeroValue }), type)).toEqual({ min, max });
  });

  it.each([
    ['all', [], [], [4, 3, 1, 0, 0, 0]],
    ['some', [3], [3], [4, 0, 1, 0, 0, 0]],
    ['none', [1, 3, 4], [4, 3, 1], [2, 0, 0, 0, 0, 0]],
  ])(
    'takes a line-up of which %s are available, and returns the missing heroes',
    (_who, elsewhere, missing, places) => {
      groups = Object.fromEntries(elsewhere.map((id) => [id, group(2, HeroState.NORMAL)]));
      const team = new Team(COMBAT_TYPE_GROUPS, { nGroupUID: 1 });
      // Hero 2 shows whether the board was replaced. He gives way as soon as one hero of the
      // line-up is available, and stays if none is. The others keep their places from the line-up:
      // without hero 3, place 1 stays empty.
      addToTeam(team, 2, 0);
      expect([takeLineUp(team, [4, 3, 1]), team.places]).toEqual([missing, places]);
    },
  );

  it('does not change while the recommended team is chosen', () => {
    const team = new Team(COMBAT_TYPE_ZX, { strBan: 'job:include:3;country:exclude:3' });
    addToTeam(team, 4, 5);
    // Hero 7 is the one hero of job 3 and therefore must be in the team, although he is the
    // weakest. The board still has hero 4 alone in its last place.
    expect([team.recommended(), team.places]).toEqual([
      [7, 1, 3, 2, 4],
      [0, 0, 0, 0, 0, 4],
    ]);
  });

  it('is filled only with free heroes when a rule applies', () => {
    CommonBattleTeamData.inst.tem_MapHero = { 1: { heros: [12] } };
    // Hero 2 would be the strongest of job 2, but stands in another team, so hero 4 meets the
    // rule.
    expect(new Team(COMBAT_TYPE_OFFICER, { strBan: 'job:include:2' }).recommended()).toEqual([5, 1, 3, 4, 6]);
  });

  it('is filled with guards in front, even if stronger heroes fight in front too', () => {
    HeroData.getHeroById(7)!.strength = 1000;
    // Hero 7 is now the strongest, yet heroes 3, 5 and 1 of job 1 take the three front places and
    // he moves to the back row.
    expect(new Team(COMBAT_TYPE_ZX).auto()).toEqual([3, 5, 1, 2, 7, 0]);
  });

  it('is filled with heroes of the chosen country, without defeated officers', () => {
    fallen = [2];
    expect(new Team(COMBAT_TYPE_OFFICER).auto(1)).toEqual([1, 7, 0, 0, 0, 0]);
    // The recommendation does not leave out defeated officers, unlike the button that fills the
    // board.
    expect(new Team(COMBAT_TYPE_OFFICER).recommended()).toContain(2);
  });

  it('keeps its heroes if none of the chosen country is available', () => {
    groups = { 3: group(2, HeroState.NORMAL), 4: group(2, HeroState.NORMAL) };
    const team = new Team(COMBAT_TYPE_GROUPS, { nGroupUID: 1 });
    addToTeam(team, 1, 0);
    expect(team.auto(2)).toEqual([1, 0, 0, 0, 0, 0]);
  });

  it('is filled from all countries if an incomplete team would be refused', () => {
    const team = new Team(COMBAT_TYPE_ZX);
    // Country 2 has just heroes 3 and 4, too few for a full team.
    expect(team.auto(2)).toEqual(team.auto());
    player.lv = 10;
    expect(new Team(COMBAT_TYPE_YXZ).auto(2).filter(Boolean).sort()).toEqual([1, 2, 3, 4, 5]);
  });

  it('of a legion task is filled up with heroes who do not meet the rules', () => {
    const param = {
      strBan: 'reverse;job:include:1|country:exclude:9',
      nSpecifiedHeroValue: 5,
      aryHero: heroCandidates(),
    };
    // Under the reversed rule heroes of job 1 are unwanted, as none comes from country 9. That
    // leaves 7, 2, 4 and 6, one short of the required five, so hero 5 is added as the strongest of
    // the others.
    expect(new Team(COMBAT_TYPE_LEGION_TASK, param).auto()).toEqual([7, 5, 0, 2, 4, 6]);
  });
});

describe('saved teams', () => {
  beforeEach(() =>
    HeroTeamLogic.init({ [COMBAT_TYPE_ZX]: '11,-1,-1,12,-1,-1', [COMBAT_TYPE_GCZ]: '11,-1,-1,-1,-1,-1' }),
  );

  it('list the heroes by place, for battle types whose teams the server saves', () => {
    expect(HeroTeamLogic.getHeroTeam(COMBAT_TYPE_ZX)).toEqual([1, 0, 0, 2, 0, 0]);
    // The first type has a text from the server, but its table row says that it is not saved; the
    // tower has no saved team; and 12345 has no row. The answer is six empty places for each.
    for (const type of [COMBAT_TYPE_GCZ, COMBAT_TYPE_TOWER, 12345])
      expect(HeroTeamLogic.getHeroTeam(type)).toEqual([0, 0, 0, 0, 0, 0]);
  });

  it('against officers can fight if none of their heroes is defeated', () => {
    const store = CommonBattleTeamData.inst;
    HeroTeamLogic.init({ 210001: '11,-1,-1,-1,-1,-1', 210002: '12,13,-1,-1,-1,-1', 210003: '14,99,-1,-1,-1,-1' });
    fallen = [3];
    // The argument is the number of teams needed. Teams 1 and 3 are enough for two, as team 2
    // contains the fallen hero 3 and the unknown uid 99 does no harm. For three the fallen hero is
    // named, for four there are too few teams, and `false` suppresses the prompt.
    expect([
      store.checkOfficerTeam(2),
      store.checkOfficerTeam(3),
      store.checkOfficerTeam(4),
      store.checkOfficerTeam(4, false),
    ]).toEqual([[1, 3], false, false, false]);
    expect(prompts).toEqual(['too many fell (H3)', 'more teams']);
  });

  it('of a window with several teams are complete with five heroes each', () => {
    const store = CommonBattleTeamData.inst;
    store.tem_MapHero = { 0: { heros: ['11', '12', '13', -1, '14', 15] } };
    // Five heroes fill the first team, and the second does not exist. Hero uid 14 is found
    // although it is stored as a text.
    expect([
      store.checkTeamNum(true, 1),
      store.checkTeamNum(true, 2),
      store.getGroupIdx(14),
      store.getGroupIdx(16),
    ]).toEqual([true, false, 0, undefined]);
    expect(prompts).toEqual(['Team 2 lacks heroes']);
  });
});

describe('the OK button', () => {
  const troops = vi.spyOn(HeroData, 'HeroGetArmyNum');
  const team = (type: number, ids: number[], fields: Partial<HeroTeamParam> = {}) => {
    const window = new Team(type, fields);
    window.put(...ids);
    // The button compares the board with the recommended team, so this must be computed before the
    // press.
    updateRecommendTeam(window);
    return window;
  };
  const press = (window: Team) => {
    // Without this, a press that opens no panel would return the prompt of an earlier one.
    prompts.length = 0;
    onClickSave(window);
    return prompts.at(-1);
  };

  beforeEach(() => {
    troops.mockReturnValue(false);
    HeroTeamLogic.init({});
  });

  it('names the first reason why a team may not fight', () => {
    const rules = { strBan: 'country:include:3' };
    expect(press(team(COMBAT_TYPE_ZX, []))).toBe('nobody');
    expect(press(team(COMBAT_TYPE_TOWER, [1, 2]))).toBe('2 of 3');
    player.armyFood = 19;
    // This team breaks the rules too, which shows that the food is checked first.
    expect(press(team(COMBAT_TYPE_ZX, [1], rules))).toBe('COMMON_ITEM_ACCESSPOPUP');
    player.armyFood = 20;
    expect(press(team(COMBAT_TYPE_ZX, [1], rules))).toBe('against the rules');
    expect(press(team(COMBAT_TYPE_ZX, [1], { ...rules, strBanTip: 'Take somebody from the north' }))).toBe(
      'Take somebody from the north',
    );
    expect(sent).toEqual([]);
  });

  it('shows one warning after another, and continues when the player confirms them', () => {
    troops.mockReturnValue(true);
    const window = team(COMBAT_TYPE_ZX, [1, 2, 3, 4, 6], { nEnemyPower: 8000 });
    expect(press(window)).toBe(FREE_TROOPS);
    opened.cancelHandler!.run();
    // Hero 5 with 900 is missing from the team, while hero 6 with 400 is in it.
    expect(prompts.at(-1)).toBe('stronger heroes wait');
    window.auto();
    // The confirmed warning about free troops does not return in this window, although the troops
    // are still free. The new team has a strength of 3500, less than half of the enemy's 8000.
    expect(press(window)).toBe('a strong enemy');
    opened.cancelHandler!.run();
    expect(sent).toEqual([[COMBAT_TYPE_ZX, '15,11,13,12,14,-1']]);
    player.lv = 19;
    expect(press(team(COMBAT_TYPE_ZX, [5, 1, 2, 3]))).toBe(FREE_TROOPS);
    troops.mockReturnValue(false);
    expect(press(team(COMBAT_TYPE_ZX, [5, 1, 2, 3]))).toBe('more fit in');
  });

  // The warning applies from level 13 to level 40, both included, and only below half of the
  // enemy's power: 0.5 * 10000 = 5000, so 4999 is warned of and 5000 is not.
  it.each([
    [12, 4999, false],
    [13, 4999, true],
    [40, 4999, true],
    [41, 4999, false],
    [13, 5000, false],
  ])('at level %i warns of an enemy of 10000 with %i: %s', (lv, power, warned) => {
    player.lv = lv;
    expect(isShowPowerMB(power, 10_000)).toBe(warned);
  });

  it('accepts any team in the tutorial', () => {
    SysGameConfig.GUIDE_ONGOING = true;
    player.armyFood = 0;
    press(team(COMBAT_TYPE_ZX, [], { nEnemyPower: 10_000 }));
    // An empty team without food against a strong enemy would otherwise be stopped; here it is
    // sent with -1 for each empty place.
    expect(sent).toEqual([[COMBAT_TYPE_ZX, '-1,-1,-1,-1,-1,-1']]);
  });

  it('saves the team, and passes it on when the reply arrives', () => {
    const hCallback = vi.fn();
    const window = team(COMBAT_TYPE_JJC, [1, 2], { hCallback: Callback.of(null, hCallback), nGroupUID: 4 });
    press(window);
    // A second press before the reply must not send the teams again.
    press(window);
    const text = '11,-1,-1,12,-1,-1';
    // The player has no defence team yet, so the attack team is saved as the defence team too.
    expect(sent).toEqual([
      [COMBAT_TYPE_JJC, text],
      [COMBAT_TYPE_JJCDEF, text],
    ]);
    // Replies for other battle types reach the window as well, and must neither close it nor start
    // the battle.
    for (const other of [COMBAT_TYPE_JJCDEF, COMBAT_TYPE_ESCORT, 210_003]) eventHeroTeamUpdate(window, other);
    expect([hCallback.mock.calls.length, window.closeInterface.mock.calls.length]).toEqual([0, 0]);
    eventHeroTeamUpdate(window, COMBAT_TYPE_JJC);
    expect(hCallback).toHaveBeenCalledExactlyOnceWith([11, -1, -1, 12, -1, -1], '', 4);
    expect(window.closeInterface).toHaveBeenCalledOnce();
  });

  it('starts only after a press, and with the team on the board when the reply arrives', () => {
    const hCallback = vi.fn();
    const window = team(COMBAT_TYPE_JJC, [1, 2], { hCallback: Callback.of(null, hCallback, [], false) });
    // This reply belongs to a request from before the window was reopened: it must not start the battle.
    eventHeroTeamUpdate(window, COMBAT_TYPE_JJC);
    press(window);
    // Hero 1 leaves the board while the request is under way, so the reply confirms a team that is
    // out of date.
    window.board[0] = null;
    const answer = () => eventHeroTeamUpdate(window, COMBAT_TYPE_JJC);
    // The window answers by saving the current board, and the callback has to wait for the reply
    // to that second request.
    Requests._received(Proto.API.ProtoCampaign_CampaignBatsetupReq, 1, 1, answer);
    expect(hCallback).not.toHaveBeenCalled();
    expect(sent.at(-1)).toEqual([COMBAT_TYPE_JJC, '-1,-1,-1,12,-1,-1']);
    answer();
    expect(hCallback).toHaveBeenCalledExactlyOnceWith([-1, -1, -1, 12, -1, -1], '', expect.anything());
  });

  it('saves each team against officers under a number of its own', () => {
    const window = team(COMBAT_TYPE_OFFICER, [1], { nGroupUID: 2, isSaveAutoClose: false });
    press(window);
    // The number is 210001 plus the index 2 of the team.
    expect(sent).toEqual([[210_003, '11,-1,-1,-1,-1,-1']]);
    const hCallback = vi.fn();
    // Set after the request was sent: the window looks up the callback when the reply arrives.
    // With `isSaveAutoClose` off, it stays open afterwards.
    window.m_param.hCallback = Callback.of(null, hCallback);
    eventHeroTeamUpdate(window, 210_003);
    expect([hCallback.mock.calls.length, window.closeInterface.mock.calls.length]).toEqual([1, 0]);
  });

  // Names without a usable character fall back to the default, which is the stored name of group
  // 8, or for a new group the number after the one existing group. 'Group2' has six characters but
  // is kept because it equals the default; 'Guardians' is cut to five.
  it.each([
    ['  ', 8, 'G8'],
    [' ', 0, 'Group2'],
    [':|:', 0, 'Group2'],
    ['Group2', 0, 'Group2'],
    ['Guardians', 8, 'Guard'],
  ])('turns the typed name "%s" of troop group %i into "%s"', (typed, nGroupUID, name) => {
    groups = { 1: group(8, HeroState.NORMAL) };
    const hCallback = vi.fn();
    const window = team(COMBAT_TYPE_GROUPS, [2], { nGroupUID, hCallback: Callback.of(null, hCallback) });
    window.view.getChild('text_name').text = typed;
    press(window);
    expect(hCallback).toHaveBeenCalledExactlyOnceWith([-1, -1, -1, 12, -1, -1], name, nGroupUID);
  });

  // The tower is marked as saved in the table, and still no request is sent. A legion task even
  // passes on an empty team, although two heroes are specified.
  it.each([
    [COMBAT_TYPE_TOWER, [1, 2, 3]],
    [COMBAT_TYPE_ESCORT, [1, 2]],
    [COMBAT_TYPE_LEGION_TASK, []],
  ])('passes on teams of battle type %i without saving them', (type, ids) => {
    const hCallback = vi.fn();
    press(team(type, ids, { hCallback: Callback.of(null, hCallback), nSpecifiedHeroValue: 2 }));
    expect([hCallback.mock.calls.length, sent]).toEqual([1, []]);
  });
});
