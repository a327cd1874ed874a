/*
 * Checks the rules and data of a city war without opening a window. Pure functions such as
 * `nextGridOf`, `tired` and `sideRefusal` are called with small tables of input. The other tests
 * imitate the server: they call the reply handlers of `CityWarLogic` or raise `CITY_UPDATE`, and
 * then read the shared `war`, which is new for each test. Spies and tables that a test sets up
 * replace the legions, cities and texts that the code would otherwise look up.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { decode } from '../../proto/Proto';
import { CharData } from '../../player/CharData';
import { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState, Side, WarType } from '../../worldmap/cityRules';
import { CityWarLogic } from '../CityWarLogic';
import { CityWarData } from './CityWarData';
import { CityWarGroupData } from './CityWarGroupData';
import { canJoinCrusade, crusadePhase } from './crusadeWar';
import { GroupLineData } from './GroupLineData';
import { sideRefusal } from './joining';
import { inOrder, nextGridOf, tired } from './lineRules';
import { ownUsesLeft } from './skillUses';
import { partOf } from '../../core/testing/partOf';
import '../../player/testing/player';

/**
 * `type` is 1 because a defender of type 0 belongs to the garrison and would not move. `nextGrid`
 * 0 means that the group has no goal yet, so it occupies the grid on which it stands.
 */
const stands = (atGrid: number, party: number, more = {}) => ({
  atLine: 0,
  atGrid,
  nextGrid: 0,
  party,
  type: 1,
  ...more,
});
/**
 * A group as the server writes it, with its fields separated by commas. Their order matters to
 * `CityWarGroupData.of`. The last field is a fatigue code: 2030 means that the group tires from
 * its second kill on and has 30 % fatigue now.
 */
const groupText = (uid: number, party: number, hp = 50) =>
  `${uid},1001:1001:100:12000,Guard,5000,${hp},1,3,0,${party},1,7,0,0,2030`;

let war: CityWarData;
beforeEach(() => {
  // Both names refer to one object, so what the handlers of `CityWarLogic` change can be read from
  // `war`.
  war = CityWarLogic.cityWarData = new CityWarData();
  // No window is found, so the handlers change just the data.
  ManageBasis.PanelManage = partOf({ getPanelById: () => null });
});

// Each row has a title, the group that moves, the other groups and the expected grid. Goals must
// lie between 2 and 9: an attacker on grid 9 would go to 10, so he stays. In the row with the
// taken grid, the attacker on 4 wants 5, but the defender on 6 has 5 as his `nextGrid`.
it.each([
  ['an attacker moves one grid forward', stands(1, 0), [], 2],
  ['no group enters the grids at the ends', stands(9, 0), [], 9],
  ['a defender moves towards the attackers', stands(8, 1), [], 7],
  ['the garrison does not move', stands(8, 1, { type: 0 }), [], 8],
  ['a grid to which another group is walking is taken', stands(4, 0), [stands(6, 1, { nextGrid: 5 })], 4],
  ['a grid from which another group is walking away is free', stands(4, 0), [stands(6, 1)], 5],
  ['groups on the same grid do not block each other', stands(3, 0), [stands(3, 0, { nextGrid: 4 })], 4],
])('%s', (_what, group, others, grid) => {
  // The group is in the list too. It cannot block itself, because groups on its own grid are
  // skipped.
  expect(nextGridOf(group, [group, ...others])).toBe(grid);
});

it('moves the side first that won last, and within a side the groups in front', () => {
  // The grids are all different, so they are enough to identify the groups in the result.
  const groups = [stands(3, 0), stands(9, 1), stands(5, 0), stands(7, 1)];
  const order = (attackersFirst: boolean) => inOrder(groups, attackersFirst).map(({ atGrid }) => atGrid);
  // Being in front means a high grid for attackers but a low one for defenders. So 5 comes before
  // 3, and 7 before 9, whichever side begins.
  expect([order(true), order(false)]).toEqual([
    [5, 3, 7, 9],
    [7, 9, 5, 3],
  ]);
});

it('the fatigue of a group rises faster and faster, but stays below 100 %', () => {
  // The steps are 4, 6, 8 and 10, and 30, 50 and 75 are the last values of the first three. 95 +
  // 10 would be 105, which is cut to 99. Without this limit the sum would spill into the
  // thousands, which hold the number of kills.
  expect([2030, 2050, 2075, 2095, 2099].map(tired)).toEqual([2034, 2056, 2083, 2099, 2099]);
});

it('reads the groups that wait for a line, and removes the own ones after a retreat', () => {
  // The first field is the number of waiting groups. It can be higher than the number of entries,
  // here 4 against 2. Each entry joins an id and the heroes with an underscore, and the icon is
  // the first hero of the first entry.
  const line = Object.assign(new GroupLineData(), { data: '4,55_1003:1003:1,56_1004' });
  expect([line.num, line.icon, line.myGroup.length]).toEqual([4, '1003', 2]);
  // Entries that cannot be read must not throw. They give no icon, and the number before them
  // still counts.
  expect(Object.assign(new GroupLineData(), { data: '4,bad,56_1004:x' })).toMatchObject({ icon: '', num: 4 });
  war.retreat(1);
  // The arguments are the side, the index of the line, the id of the group in battle and its
  // heroes. The new group may appear on the first of the three attack lines only.
  war.addWaitLine(1, 0, 5, '1007:1');
  expect(war.atkLines.map(({ myGroup }) => myGroup.length)).toEqual([1, 0, 0]);
});

it('adds up the bonuses of a legion’s skills, also for groups that come later', () => {
  // `atk` occurs twice, so its percentages and its fixed values are added separately: 500 + 200
  // and 10 + 5. The entry for `def` must not change them. The bonuses are set before the group
  // exists, so `addGroup` has to apply them.
  war.cityTech = partOf({ 7: { prop: 'atk_500_10,def_300_0,atk_200_5' } });
  war.addGroup(CityWarGroupData.of(groupText(1, 0)));
  expect(war.getGroup(1)?.prop.atk).toEqual({ percentageValue: 700, fixedValue: 15 });
});

it('offers a player his own skills once per war, and never those of his legion', () => {
  // Each row is the id of a skill and its `FactionSkill`. `ownUsesLeft` accepts the value 1 only,
  // so 101 has no uses left although it was never used.
  const data = [
    [101, 0],
    [301, 1],
    [302, 1],
  ];
  TemplateReader.useTables({ CBuff: { key: ['id', 'FactionSkill'], data } });
  // The key must be the player's legion, and within it the player's own id, because `ownUsesLeft`
  // looks up the used skills in this order.
  war.cityTech = partOf({ [LegionData.inst.legionID]: { selfUseInfo: { [CharData.playerUid]: '301' } } });
  expect([302, 301, 101].map(ownUsesLeft)).toEqual([1, 0, 0]);
});

it('updates health, kills, fatigue and fallen groups during a duel', () => {
  const enters = (text: string) => CityWarLogic.broadGroupAddResp({ groupInfo: text });
  // An arbitrary end time. It must be -1 once the groups have entered.
  war.batEndTime = 99;
  enters(groupText(1, 0));
  enters(groupText(2, 1));
  expect([war.batEndTime, war.getGroup(1)]).toMatchObject([-1, { resScale: 1.2, atkeff: '', icon: 1001 }]);
  // Decoding an empty message gives a reply with default values, so the test sets only the fields
  // that matter. Health arrives as `bigint`, but the group keeps it as a number.
  const show = (battleIds: string, atkHp: bigint, defHp: bigint) =>
    CityWarLogic.broadBattleShowResp(
      Object.assign(decode('ProtoCityWar.CityWarBroadBattleShowResp', new Uint8Array()), {
        battleIds,
        atkHp,
        defHp,
        kills: 3,
        // The numbers in `positionInfo` are not grids of a battle line, so the client must ignore them.
        positionInfo: '1210,1330',
      }),
    );
  // This message names one group, and the next one names group 8, which has never entered. Neither
  // is a complete duel, so the health of 0 that they report must not reach group 1.
  show('1', 0n, 0n);
  show('1,8', 0n, 0n);
  expect(war.getGroup(1)!.hp).toBe(50);
  show('1,2', 20n, 0n);
  // The third kill is past the 2 kills of code 2030, so the fatigue rises from 30 to 34. The grid
  // is still the 3 from `groupText`.
  expect(war.getGroup(1)).toMatchObject({ hp: 20, kills: 3, cz: 2034, state: 1, atGrid: 3 });
  CityWarLogic.broadBattleResultResp({ winGroupUid: 1, loseGroupUid: 2, rewardStr: '' });
  // The loser disappears and the winner goes back to state 0, in which it can move again. Ids are
  // numbers in the messages but strings in the groups.
  expect([war.groupDataArr.map(({ uId }) => uId), war.getGroup(1)!.state, war.lineFirstAtkArr[1]]).toEqual([
    ['1'],
    0,
    0,
  ]);
  expect(CityWarGroupData.of(groupText(3, 1)).party).toBe(1);
  // A group that the server announces twice must exist only once. If it leaves during a fight, its opponent must be
  // able to move again.
  enters(groupText(3, 1));
  // If the second announcement added another copy, one of the two would be left after the removal
  // below, and the list would not contain group 1 alone.
  enters(groupText(3, 1));
  show('1,3', 20n, 0n);
  CityWarLogic.broadRemoveGroupResp({ groupUid: 3 });
  expect(war.groupDataArr.map(({ uId, state }) => [uId, state])).toEqual([['1', 0]]);
});

it('keeps the skills of every legion when a push contains only one', () => {
  // Each push has an entry for one legion only, so the handler must merge it into `cityTech`
  // instead of replacing the whole record.
  const tells = (legion: number, prop: string) =>
    CityWarLogic.recvPushCityTech({ cityId: war.cityId, cityTech: { [legion]: { prop } }, playerUid: 0 } as never);
  tells(7, 'atk_500_0');
  tells(8, 'atk_100_0');
  tells(8, 'atk_300_0');
  // Legion 7 keeps its 500. For legion 8 the newer push replaces the older one, so the result is
  // 300 and not 400.
  expect([7, 8].map((legion) => war.getCityTechProp(legion, 'atk').percentageValue)).toEqual([500, 300]);
});

// The expected texts are for attack first, then for defence; null means that the player can join.
// The last value is the player's legion, 7 if a row gives none. `m_strAtkName` holds the id of the
// attacking legion as a string, so '7' is the player's own and '8' another one.
it.each([
  ['a player without a legion cannot join', {}, [601147, 601147], 0],
  ['a city of the own legion can only be defended', { m_nLegionID: 7 }, [503151, null]],
  ['a city at peace can be attacked', {}, [null, 503038]],
  ['a protected city cannot be attacked', { m_nState: 1 }, [503154, 503038]],
  ['war must be declared on large cities first', { m_temCity: { cityType: 3 } }, [503155, 503038]],
  ['all players can join a war against NPCs', { m_nWarType: WarType.NPC }, [null, null]],
  ['attackers cannot defend', { m_nState: 3, m_nWarType: WarType.LEGION, m_strAtkName: '7' }, [null, 501058]],
  [
    'other legions cannot join a war between two legions',
    { m_nState: 3, m_nWarType: WarType.LEGION, m_strAtkName: '8' },
    [503152, 503152],
  ],
])('%s', (_what, fields, refusals, legion = 7) => {
  LegionData.inst.m_nID = legion;
  // The city belongs to legion 9 unless the row names another owner, so the player is a stranger
  // there by default.
  const city = Object.assign(new CityCellData(), { m_nLegionID: 9, ...fields });
  expect([Side.ATTACK, Side.DEFENCE].map((side) => sideRefusal(side, city))).toEqual(refusals);
});

it('updates the war with its city while the scene is open, and keeps the type of an ended war', () => {
  const city = new CityCellData();
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(city);
  vi.spyOn(LegionData, 'getLegionSimpleInfo').mockReturnValue(partOf({ strName: 'Wolves' }));
  CityWarLogic.receiveLogin();
  // The spy returns the same city each time, so changes add up: fields that a step does not name
  // keep their values from the steps before.
  const becomes = (fields: Partial<CityCellData>) => {
    Object.assign(city, fields);
    GameEventManager.event(GameEventType.CITY_UPDATE, [war.cityId]);
    return [war.warType, war.timeLeft, war.atkName];
  };
  war.cityId = 5;
  // In a war of type 1 the time comes from `m_nStateParam`, and `m_strAtkName` is the id of a
  // legion whose name must be looked up. In type 2, below, the time comes from `m_nAtkRemain`, and
  // the name is used as it is.
  const declared = { m_nState: CityState.DECLARED, m_nWarType: 1, m_strAtkName: '2', m_nStateParam: 900 };
  expect(becomes(declared)).toEqual([1, 900, 'Wolves']);
  const marches = { m_nState: CityState.PEACE, m_nWarType: 2, m_strAtkName: 'Rebels', m_nAtkRemain: 700 };
  expect(becomes(marches)).toEqual([2, 700, 'Rebels']);
  // The remaining time of 0 must not replace the 700 that is already known.
  expect(becomes({ m_nState: CityState.FOUGHT_FOR, m_nAtkRemain: 0 })).toEqual([2, 700, 'Rebels']);
  // The city forgets its war at once, but the war keeps type, time and name, which the result
  // still needs.
  expect(becomes({ m_nState: CityState.PEACE, m_nWarType: 0, m_strAtkName: '' })).toEqual([2, 700, 'Rebels']);
  // The battle has an end time only while there are no attackers.
  const fights = { m_nState: CityState.FOUGHT_FOR, m_nWarType: 1, m_strAtkName: '2' };
  becomes({ ...fights, m_nStateParam: 1500 });
  // A parameter of 0 carries no end time and leaves the 1500 alone. The 1600 below is ignored for
  // another reason: by then `atkLeft` says that there is an attacker.
  becomes({ ...fights, m_nStateParam: 0 });
  war.atkLeft = 1;
  becomes({ ...fights, m_nStateParam: 1600 });
  expect(war.batEndTime).toBe(1500);
  CityWarLogic.clearData();
});

it('counts down to the next crusade for a city, and names its legion', () => {
  const HOUR = 3600;
  const legions: Record<number, string> = { 2: 'Wolves', 3: 'Bears' };
  vi.spyOn(LegionData, 'getLegionSimpleInfo').mockImplementation((id) => ({ strName: legions[id] }) as never);
  vi.spyOn(LegionData, 'getTFBattleEndTime').mockImplementation((start) => start + HOUR);
  const city = new CityCellData();
  // Maps the start of each crusade to the legion that leads it: hours 10 and 11 belong to legion
  // 2, hours 20 and 21 to legion 3.
  city.m_mapTFInfo = new Map([10, 11, 20, 21].map((hour) => [hour * HOUR, hour < 20 ? 2 : 3]));
  const at = (hour: number, state = CityState.PEACE) => {
    // The clock of the player and the time that is passed to `crusadePhase` must agree, so both
    // are set from `hour`.
    ManageBasis.CharData = partOf({ time: hour * HOUR });
    city.m_nState = state;
    const { goal, legion } = crusadePhase(city, hour * HOUR);
    return [goal / HOUR, legion];
  };
  // Hour 11 is expected twice. It is the start of the next crusade and also the end of the one
  // that began at 10, since a battle lasts one hour here.
  expect([at(9), at(10.5), at(10.5, CityState.FOUGHT_FOR), at(11.5)]).toEqual([
    [10, 'Wolves'],
    [11, 'Wolves'],
    [11, 'Wolves'],
    [20, 'Bears'],
  ]);
});

it('an attacker of a freed city must claim his reward first', () => {
  const city = new CityCellData();
  const [CLAIM_FIRST, NO_CRUSADE] = ['601841', '601861'];
  const messages: string[] = [];
  // Each text is its own id, so the messages show which text was chosen.
  TemplateReader.useTables({ Language: { key: ['id', 'name'], data: [601841, 601861].map((id) => [id, `${id}`]) } });
  ManageBasis.PanelManage = {
    getPanelUIParam: () => ({}),
    showPanel: (_id: number, { des }: { des: string }) => messages.push(des),
  } as never;
  vi.spyOn(LegionData, 'getNextTF').mockReturnValue(null);
  const reward = vi.spyOn(LegionData, 'getTfAwardState');
  // With state 1 the reward is still to be claimed, and this message takes precedence. With state
  // 2 the check goes on and finds that no crusade is coming, because `getNextTF` returns null.
  for (const state of [1, 2] as const) {
    reward.mockReturnValue(state);
    expect(canJoinCrusade(7, city, Side.ATTACK, Side.NONE)).toBe(false);
  }
  expect(messages).toEqual([CLAIM_FIRST, NO_CRUSADE]);
});
