/*
 * Supplies samples for the city war windows. legionWar() prepares the territory, the war and the
 * legion's skills in shared state and returns the war data, on which entries may then set the
 * player's side. Groups are passed to the windows as text, produced by parsing a comma-separated
 * description with CityWarGroupData and writing it back with ComCityWarGroup.
 */
import { CityWarGroupData } from '../../../src/citywar/war/CityWarGroupData';
import { ComCityWarGroup } from '../../../src/citywar/war/ComCityWarGroup';
import { LegionData } from '../../../src/legion/LegionData';
import { LegionSkillData } from '../../../src/legion/LegionSkillData';
import { Side } from '../../../src/worldmap/cityRules';
import type { PanelSamples } from '../panels';
import { war } from './groups';
import { territory } from './legion';

/**
 * Legion, city and skill ids are separate number spaces: STORMWATCH and WAR_CRY are both 6, and
 * LARGE_CITY and RESERVES are both 8, without being related.
 */
const OWN_LEGION = 5;
const STORMWATCH = 6;
const REDBANNER = 7;
const SMALL_CITY = 4;
const LARGE_CITY = 8;
const WAR_CRY = 6;
const RESERVES = 8;

/** The player's legion attacks a city. It has two skills for wars, and has used one of them. */
function legionWar(cityId = SMALL_CITY) {
  territory();
  const data = war(cityId);
  LegionData.inst.m_aryLegionSkill = [
    [WAR_CRY, 3],
    [RESERVES, 2],
  ].map(([skillId, skillLv]) => new LegionSkillData({ skillId, skillLv, skillState: 1, skillExp: 0 }));
  const tech = { selfUseInfo: {}, selfName: {}, strMap: {} };
  // Use counts are keyed by legion and then by skill. WAR_CRY has one use here and RESERVES has
  // none.
  data.cityTech = { [OWN_LEGION]: { ...tech, pubUseInfo: { [WAR_CRY]: 1 }, prop: 'atk_900_0' } };
  return data;
}

/**
 * Each hero becomes five numbers joined by underscores, with a fixed 0 in third place, and heroes
 * are joined by bars: [1009, 60, 5, 5] gives '1009_60_0_5_5'. No commas appear, because group()
 * uses them between fields.
 */
const team = (...heroes: [id: number, level: number, star: number, quality: number][]) =>
  heroes.map(([id, level, star, quality]) => [id, level, 0, star, quality].join('_')).join('|');

/** Description of a player's group. */
function group(name: string, power: number, legion: number, level: number, heroes: string, kills = 0): string {
  // The first three kills leave the code at 3000 and each further one adds 10, so 5 kills give
  // 3020.
  const fatigueCode = 3000 + (kills > 3 ? 10 * (kills - 3) : 0);
  // The text before the first underscore is the id of the first hero, so the order in team()
  // decides the leader and the look, for example '1009:1009:101'.
  const leader = heroes.split('_')[0];
  const look = [leader, leader, 101].join(':');
  // Meaning depends on position alone, so entries must not be reordered or dropped, and a name
  // must not contain a comma.
  const fields = [
    1,
    look,
    name,
    power,
    power,
    0,
    7,
    1,
    0,
    1,
    legion,
    kills,
    9,
    fatigueCode,
    0,
    0,
    '',
    0,
    0,
    level,
    heroes,
  ];
  return ComCityWarGroup.textOf(CityWarGroupData.of(fields.join()));
}

const five = () =>
  group(
    'Hrodgar the Tall',
    486_200,
    OWN_LEGION,
    62,
    team([1009, 60, 5, 5], [1016, 58, 4, 6], [1001, 55, 4, 4], [1107, 52, 3, 4], [1302, 50, 3, 4]),
    5,
  );
const three = () =>
  group('Amunet', 391_750, REDBANNER, 57, team([1017, 57, 4, 6], [1012, 54, 4, 5], [1203, 49, 3, 4]), 2);
const one = () => group('Sif', 38_400, 0, 24, team([1104, 22, 2, 3]));
/**
 * The guards' description stops after the fatigue code and has no hero list. The city level is set
 * on the parsed object before it is turned into text.
 */
const guards = () =>
  ComCityWarGroup.textOf(
    Object.assign(CityWarGroupData.of('1000000000,1207:1207:102,Long Spears,21400,21400,0,8,1,1,0,0,0,0,3000'), {
      citylevel: 12,
    }),
  );

const armies = (atkGroupsInfo: string[], defGroupsInfo: string[], defNpcNum: number) => ({
  cType: 1,
  data: { atkGroupsInfo, defGroupsInfo, defNpcNum, totalDefNpcNum: 12 },
});

export const panels: PanelSamples = {
  CITY_WAR_BATTLE: () => {
    legionWar();
    return { data: { groupInfo1: five(), groupInfo2: three() } };
  },
  'CITY_WAR_BATTLE.guards': () => {
    legionWar().myType = Side.DEFENCE;
    return { data: { groupInfo1: one(), groupInfo2: guards() } };
  },
  CITY_WAR_GROUPINFO: () => {
    legionWar();
    return { data: { groupInfo1: three() } };
  },
  'CITY_WAR_GROUPINFO.guards': () => {
    legionWar();
    return { data: { groupInfo1: guards() } };
  },
  CITY_WAR_INFO: () => {
    legionWar();
    // The first attacker and the first defender have the same names and powers as five() and
    // three(), 486200 and 391750, which keeps the samples consistent.
    return armies(
      [
        `0,Hrodgar the Tall,0,486200,1,${OWN_LEGION},`,
        `0,Leandros,0,412900,1,${OWN_LEGION},`,
        `0,Ysolde,0,268300,0,${OWN_LEGION},`,
        `0,Marcus Tullius,0,197050,0,${OWN_LEGION},`,
        `0,Old Bran,0,88600,0,0,`,
        `0,Wei Lan,0,61200,0,${OWN_LEGION},`,
      ],
      [`0,Amunet,0,391750,1,${REDBANNER},`, `0,Tsukiko,0,322400,1,${REDBANNER},`, `0,Sif,0,154800,0,${STORMWATCH},`],
      9,
    );
  },
  'CITY_WAR_INFO.few': () => {
    legionWar();
    return armies(['0,Sif,0,8400,1,0,'], [], 12);
  },
  // In these five samples result tells whether the attackers won, not whether the player did: 1
  // comes with an occupyId and 0 with defLeftNum. The player's view comes from myType, so result 1
  // is a win for ATTACK here and a loss for DEFENCE in the fallen variant.
  CITY_WAR_RESULT: () => ({
    data: { result: 1, atkCostNum: 14, atkLeftNum: 9, defCostNum: 21, occupyId: OWN_LEGION },
    war: Object.assign(legionWar(LARGE_CITY), { myType: Side.ATTACK }),
    cityLevel: 4,
  }),
  'CITY_WAR_RESULT.lost': () => ({
    data: { result: 0, atkCostNum: 23, defCostNum: 11, defLeftNum: 10 },
    war: Object.assign(legionWar(), { myType: Side.ATTACK }),
  }),
  'CITY_WAR_RESULT.held': () => ({
    data: { result: 0, atkCostNum: 23, defCostNum: 11, defLeftNum: 10 },
    war: Object.assign(legionWar(), { myType: Side.DEFENCE }),
  }),
  'CITY_WAR_RESULT.fallen': () => ({
    data: { result: 1, atkCostNum: 14, atkLeftNum: 9, defCostNum: 21, occupyId: REDBANNER },
    war: Object.assign(legionWar(LARGE_CITY), { myType: Side.DEFENCE }),
  }),
  'CITY_WAR_RESULT.watched': () => ({
    data: { result: 1, atkCostNum: 14, atkLeftNum: 9, defCostNum: 21, occupyId: 1 },
    war: Object.assign(legionWar(), { myType: Side.NONE }),
  }),
  // void drops the war data, so the window gets no fields and depends on the shared state alone.
  CITY_WAR_SKILL: () => void legionWar(),
  'CITY_WAR_SKILL.new': () => {
    legionWar();
    // This must follow legionWar(), which would otherwise put the two skills back.
    LegionData.inst.m_aryLegionSkill = [];
  },
  CITY_WAR_SKILL_INFO: () => {
    legionWar();
    // The value is '8:2', the same skill and level that legionWar() gives the legion; change both
    // together.
    return { param: `${RESERVES}:2` };
  },
};
