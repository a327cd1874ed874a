/*
 * Runs the hero and troop logic without a display, against small tables held in memory, and
 * compares the resulting records, red dots, windows and events. The setup replaces the tables, the
 * item counts, the connection and the window manager once, and the step before each test clears
 * the shared data. Most tests log in through a message that is encoded and decoded, apply a reply
 * or call a function, and then read the shared hero data. Replies to requests are matched by
 * number, so their tests depend on the order of sending.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { startHeadless } from '../../engine/testing/headless';
import { timer } from '../../engine/Timers';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { decode, encode, type Init } from '../../proto/codec';
import type { Messages } from '../../generated/proto/messages';
import { Proto } from '../../proto/Proto';
import { CampData } from '../troops/CampData';
import { CampLogic } from '../troops/CampLogic';
import { HeroData } from './HeroData';
import { HeroLogic } from './HeroLogic';
import { connection, sent } from '../../core/testing/sentRequests';
import { HeroId, ItemId } from '../../core/testing/ids';

const { LEANDROS, ALDRIC, SORCHA, KENJI, GAVRO, YUAN_LI, WEI_LAN } = HeroId;
const { API } = Proto;
/**
 * Id of silver inside the cost texts, which read kind:item:amount, and also its key in
 * `CharData.m_aryBaseAttr`.
 */
const SILVER = 10002;
/**
 * What the player owns, by item id. The replaced `CharData.getResValue` reads this object, so a
 * test fills it in place; an item without an entry counts as 0.
 */
const itemCounts: Record<string, number> = {};
/**
 * Windows opened since the last reset, oldest first. The replaced `showPanel` looks the variable
 * up at each call, so assigning a new array is enough to reset it.
 */
let opened: { id: number; fields: Record<string, unknown> }[] = [];

/**
 * Builds a row of the Skill table with defaults. Rows are matched to columns by position, so the
 * order of the fields below must equal the `key` list of that table. Overriding a default keeps
 * its position, but a field that has no default would land behind the last column.
 */
function skill(id: number, fields: Record<string, unknown>): unknown[] {
  const row = {
    id,
    desc: '',
    type: 0,
    judge: '',
    judgeParam: '',
    judgelvParam: '',
    action: 'atk',
    actParam: '',
    lvparam: '',
    nxt: 0,
    ...fields,
  };
  return Object.values(row);
}

// Runs once for all tests, so what is replaced here stays in place until a test replaces it again.
beforeAll(() => {
  startHeadless();
  // Builds a row of the Hero table in the order of its `key` list. Ids of souls and skills derive
  // from the hero's id: for 1001 the souls are item 71001, and the `sk` column lists 11001, then
  // 21001 to 51001, then 81001 and 91001. The expected skill ids in the tests follow from this.
  const hero = (id: number, potential: number, more: Partial<Record<'heroYuan' | 'relationHeros', string>> = {}) => [
    id,
    `H${id}`,
    potential,
    1,
    1,
    1,
    1,
    70000 + id,
    1,
    `0:1${id},1:2${id}|3${id}|4${id}|5${id},2:8${id}|9${id}`,
    '1,2,6,7;1,10',
    more.heroYuan ?? '',
    '9:1:61,18:1:62',
    'atk_0_100',
  ];
  // The expected numbers below are computed from these rows. In a property text such as
  // atk_100_2000 the middle number is a share in ten-thousandths and the last a fixed amount. The
  // sixth and later rows of HeroStar also cost 4 of item 20601. The lengths of the tables matter
  // too: HeroStar ends at 10, HeroLv at 10 and HeroUpgrade at 3, which sets the maximum values in
  // the test of fully upgraded heroes.
  TemplateReader.useTables({
    Hero: {
      key: [
        'id',
        'name',
        'potential',
        'job',
        'country',
        'sex',
        'star',
        'needSoul',
        'isShow',
        'sk',
        'skill',
        'heroYuan',
        'talentSkill',
        'prop',
      ],
      data: [
        hero(LEANDROS, 3, { heroYuan: '31,32' }),
        hero(ALDRIC, 3),
        hero(SORCHA, 4),
        hero(KENJI, 3),
        hero(GAVRO, 3),
        hero(YUAN_LI, 3),
        hero(WEI_LAN, 3),
      ],
    },
    HeroLv: {
      key: ['id', 'exp', 'atk', 'def', 'maxhp', 'needFood'],
      data: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10].map((level) => [level, 100 * level, 10 * level, 0, 0, level]),
    },
    HeroStar: {
      key: ['id', 'count', 'active', 'cost3', 'cost4', 'prop'],
      data: Array.from({ length: 10 }, (_, i) => [
        i + 1,
        '5,10,20',
        '5,10,20',
        `3:${SILVER}:${100 * (i + 1)}${i > 4 ? ',3:20601:4' : ''}`,
        '',
        `atk_100_${i + 1}`,
      ]),
    },
    HeroUpgrade: { key: ['id', 'cost', 'prop'], data: [1, 2, 3].map((rank) => [rank, `3:${SILVER}:1000`, 'atk_0_7']) },
    HeroTrain: {
      key: ['id', 'item1', 'item2', 'item3', 'item4', 'lv1', 'lv2', 'lv3', 'lv4', 'prop1', 'prop2', 'prop3', 'prop4'],
      data: [1, 2].map((rank) => [
        1000 + rank,
        ...[1, 2, 3, 4].map((slot) => `3:6010${slot}:1,3:${SILVER}:50`),
        1,
        1,
        1,
        9,
        'atk_0_1',
        'atk_500_2',
        'def_0_3',
        'maxhp_0_4',
      ]),
    },
    HeroYuan: {
      key: ['id', 'heroStr', 'cost', 'prop'],
      data: [
        [31, `${LEANDROS},${ALDRIC}`, `3:${SILVER}:10|3:${SILVER}:10`, 'atk_0_1000|atk_100_2000'],
        [32, `${LEANDROS},${SORCHA}`, '', 'def_0_9'],
      ],
    },
    HeroTalentLv: {
      key: ['id', 'page', 'cost', 'num', 'lvlimit', 'prop'],
      data: Array.from({ length: 18 }, (_, i) => [i + 1, i < 9 ? 1 : 2, `3:${ItemId.SILVER}:10`, 2, 1, 'def_0_1']),
    },
    SkillLv: { key: ['id', 'cost3'], data: Array.from({ length: 10 }, (_, i) => [i + 1, '3:20024:2']) },
    Skill: {
      key: ['id', 'desc', 'type', 'judge', 'judgeParam', 'judgelvParam', 'action', 'actParam', 'lvparam', 'nxt'],
      data: [
        skill(21001, { type: 3, judge: 'none', action: 'changeprop', actParam: 'atk_500_20' }),
        skill(5021002, {}),
        skill(21002, {}),
        skill(1311002, {}),
        skill(6311002, {}),
        skill(4000011, {}),
        skill(9000011, {}),
        skill(1, { desc: 'hits {p1}.', actParam: '10,5', lvparam: '1:2', nxt: 2 }),
        skill(2, { desc: ' And {d1}.', judge: 'x', judgeParam: '7', action: 'getskill', actParam: '3' }),
        skill(3, { desc: ' Again.', nxt: 1 }),
        skill(4, { desc: 'Once.', nxt: 4 }),
        skill(5, { desc: 'Calls {p4}, {p6}', action: 'callHero', actParam: '900,1,1,5000,6000,7000' }),
      ],
    },
    HeroSkin: {
      key: ['id', 'mod'],
      data: [
        [301, `4:${LEANDROS}`],
        [302, `4:${ALDRIC}`],
      ],
    },
    Scope: {
      key: ['id', 'heroid'],
      data: [
        [1, '1:1001,1002|2:1005'],
        [2, '1:1003'],
      ],
    },
    SummonNPC: { key: ['id', 'atk', 'def', 'maxhp', 'lvProperty'], data: [[900, 100, 50, 1000, '10,5,100']] },
    Item: {
      key: ['id', 'name', 'type', 'data'],
      data: [
        [20504, 'God', 2, '6'],
        [20503, 'Legend', 2, '5'],
        [20502, 'Noble', 2, '4'],
        [20501, 'Common', 2, '3'],
      ],
    },
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [100154, '6,7,8,9'],
        [105031, '5'],
        [105036, '5'],
        [930034, '3,4,5,6'],
      ],
    },
    Language: {
      key: ['id', 'name'],
      data: [
        [103001, 'Attack'],
        [103015, 'Damage'],
        [703004, '{s1} follows {s2}'],
        [703007, '{s1}/{s2}/{s3}/{s4}'],
      ],
    },
    Army: {
      key: [
        'id',
        'name',
        'quality',
        'job',
        'initStar',
        'patk',
        'pdef',
        'pmaxhp',
        'pcrit',
        'phit',
        'isShow',
        'active',
        'needSoul',
        'addition',
      ],
      data: [
        [101, 'Shields', 3, 1, 2, 205, 10, 10, 10, 10, 1, '3:12101:5', 12101, 'all:0:5,job:1:10'],
        [102, 'Spears', 3, 2, 1, 200, 10, 10, 10, 10, 0, '3:12102:5,6:1:1', 12102, 'job:1:10'],
      ],
    },
    ArmyStar: {
      key: ['id', 'count', 'cost3', 'upslotnum'],
      data: Array.from({ length: 10 }, (_, i) => [
        i + 1,
        '5,10',
        `3:${SILVER}:10`,
        i < 6 || i === 7 ? '' : String(i - 5),
      ]),
    },
    ArmyWake: { key: ['id', 'cost'], data: [[602, '3:5:1']] },
  });
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[id] ?? 0);
  // Every function of the game counts as open, so a red dot in these tests depends on the hero,
  // the items and the silver alone.
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  Object.assign(ManageBasis, {
    CharData,
    HeroData: HeroData.inst,
    PlayerGroupsData: { getHeroState: () => 0, getGroups: () => null },
    SceneManage: { CurrSceneID: 3 },
    GameSocket: connection,
    PanelManage: {
      // With no window showing, `upDateHeroStatus` skips its call to `CityWarLogic`, which this
      // setup does not provide.
      IsPanelShow: () => false,
      getPanelUIParam: () => ({}),
      // `openPanel` ends here, so tests can check the fields that a window would get.
      showPanel: (id: number, fields: Record<string, unknown>) => opened.push({ id, fields }),
    },
  });
  Object.assign(ManageBasis.classes, { BagData, CampData, HeroData });
});

// The hero and troop data are shared by all tests, so they are emptied before the two logics
// receive a login again. Tests start without heroes and with 1000 silver.
beforeEach(() => {
  HeroData.clearData();
  HeroLogic.clearData();
  CampLogic.clearData();
  CampData.inst.clearData();
  HeroLogic.receiveLogin();
  CampLogic.receiveLogin();
  Requests.clearData();
  // Deletes the entries one by one, because the constant object itself is what the replaced
  // `getResValue` reads.
  for (const id of Object.keys(itemCounts)) delete itemCounts[id];
  CharData.m_aryBaseAttr = { [SILVER]: 1000, 20199: 10 };
  opened = [];
});

type HeroFields = Init<Messages['ProtoHero.HeroInfo']>;

/**
 * Logs in with these heroes. The round trip through the codec gives the logic a message in the
 * decoded form instead of a handmade object. A second call acts as a reconnection, and its list is
 * complete: heroes that it lacks are dropped.
 */
function login(heroes: HeroFields[], more: Init<Messages['ProtoHero.HeroGetHeroInfoResp']> = {}): void {
  const name = 'ProtoHero.HeroGetHeroInfoResp';
  // The map is keyed by the hero's uid as text. A hero starts at rank, level and star 1 with his
  // first skill unlocked, unless the test gives other values, which come later in the spread and
  // win.
  const heroInfomap = Object.fromEntries(
    heroes.map((hero) => [String(hero.heroUid), { rank: 1, lv: 1, star: 1, sk1Lv: 1, ...hero }]),
  );
  HeroLogic.recvGetHeroInfo(decode(name, encode(name, { heroInfomap, ...more })));
}

/**
 * Delivers a troop update from the server, with the same round trip as `login`.
 */
function soldiers(fields: Init<Messages['ProtoBarracks.BarracksUpdateSoldierResp']>): void {
  const name = 'ProtoBarracks.BarracksUpdateSoldierResp';
  CampLogic.recvUpDataSoldier(decode(name, encode(name, fields)));
}

/**
 * Records the types of the given events in the order in which they fire. The returned array keeps
 * growing after the call, and it also serves as the owner of the listeners. To start afresh, a
 * test must empty this same array, for example with `splice(0)`.
 */
function events(...types: string[]): string[] {
  const calls: string[] = [];
  for (const type of types) GameEventManager.on(type, calls, () => calls.push(type));
  return calls;
}

describe('hero records', () => {
  it('have exchanged skills in any order of the heroes, lack unknown heroes, and use the attribute keys of each login', () => {
    // Hero 11 borrows a skill from hero 13, who comes later in the message, so skills can only be
    // resolved once all heroes are known. Id 9999 has no row in the Hero table and must be left
    // out.
    login(
      [
        { heroUid: 11, defId: LEANDROS, resonanceSks: '1002:0,0:0,0:0,0:0', propvalue: [5, 6] },
        { heroUid: 12, defId: 9999 },
        { heroUid: 13, defId: ALDRIC, star: 6 },
      ],
      { propkey: ['atk', 'def'], heroYuanStr: '31_2' },
    );
    // Hero 1001 uses the first skill of hero 1002 by exchange. Hero 1002 has six stars, so his skill is awakened and
    // has the id 5021002.
    expect(HeroData.getHeroById(LEANDROS)).toMatchObject({
      FSkId: [5021002, 31001, 41001, 51001],
      attributes: { atk: 5, def: 6 },
      power: 2333,
      strength: 0,
    });
    // Only two of the three sent heroes count. The table id is accepted as text as well, and the
    // fate level 2 comes from "31_2".
    expect([
      HeroData.getHeroNum(),
      HeroData.HeroUidToId(13),
      HeroData.HeroIdToUId(`${ALDRIC}`),
      HeroData.getHeroFateLv(31),
    ]).toEqual([2, ALDRIC, 13, 2]);
    // The same values 5 and 6 arrive with the keys swapped. Attributes are sent as bare numbers,
    // so reading them with the keys of the earlier login would exchange attack and defence.
    HeroData.clearData();
    login([{ heroUid: 11, defId: LEANDROS, propvalue: [5, 6] }], { propkey: ['def', 'atk'] });
    expect([HeroData.getHeroById(LEANDROS)!.attributes, HeroData.getHeroFateLv(31)]).toEqual([{ def: 5, atk: 6 }, 0]);
  });

  it('are deleted after a reconnection if the player no longer owns the hero', () => {
    const hero = { heroUid: 11, defId: LEANDROS };
    login([hero, { heroUid: 12, defId: ALDRIC }]);
    login([hero]);
    expect(Object.keys(HeroData.getHero())).toEqual([`${LEANDROS}`]);
  });

  it('keep unions that the server does not send, and find troops that arrived before their hero', () => {
    // The troops name their hero by uid 11 before any hero is known. After the login, `ithero`
    // must hold his table id instead of the uid.
    soldiers({ soldierInfo: [{ soldierId: 102, soldierUid: 7, ithero: 11 }] });
    login([{ heroUid: 11, defId: LEANDROS, armyDefId: 102, heroAttack: [{ type: 3, lv: 2, num: 1 }] }]);
    // The login sent only union 3, at level 2. Raising union 1 to level 3 makes it the most
    // advanced one, so `heroActUnion` moves to 1, while unions 2 and 4 keep level 0 and step 1.
    HeroData.HeroUnionUp(11, 1, 3, 2);
    expect(HeroData.getHeroById(LEANDROS)).toMatchObject({
      heroActUnion: 1,
      heroUnion: [
        { type: 1, lv: 3, num: 2 },
        { type: 2, lv: 0, num: 1 },
        { type: 3, lv: 2, num: 1 },
        { type: 4, lv: 0, num: 1 },
      ],
    });
    expect(CampData.inst.getCamp(102)!.ithero).toBe(LEANDROS);
  });

  it('update the power of the five strongest after a new hero and after a rebirth', () => {
    login([{ heroUid: 11, defId: LEANDROS, power: 100 }]);
    // Sends the new record of one hero and returns the summed power afterwards.
    const receiveHero = (info: HeroFields) => {
      const name = 'ProtoHero.HeroUpdateInfoResp';
      HeroLogic.recvUpdateInfo(decode(name, encode(name, { heroInfos: [info] })));
      return CharData.ToFivePower;
    };
    // 100 + 50 = 150. The next record replaces hero 11 instead of adding to him, so his 100
    // becomes 10 and the sum is 10 + 50 = 60.
    expect(receiveHero({ heroUid: 12, defId: ALDRIC, power: 50 })).toBe(150);
    expect(receiveHero({ heroUid: 11, defId: LEANDROS, power: 10 })).toBe(60);
  });

  it('keep attributes that arrive before their hero, without counting him as owned', () => {
    const name = 'ProtoHero.HeroUpdatePropResp';
    // Hero 5555 has no table row and must be skipped without an error. Hero 1003 gets a record
    // with the name from the table, but without an owner his attributes read as null and he is not
    // counted.
    HeroData.setHeroUpProps(
      decode(
        name,
        encode(name, { heroProps: [{ heroId: SORCHA, power: 9, propvalue: [4] }, { heroId: 5555 }], propkey: ['atk'] }),
      ),
    );
    expect([HeroData.getHeroById(SORCHA)?.name, HeroData.getHeroAttributes(SORCHA), HeroData.getHeroNum()]).toEqual([
      'H1003',
      null,
      0,
    ]);
  });
});

describe('attributes', () => {
  it('are summed up from every source', () => {
    login([{ heroUid: 11, defId: LEANDROS, lv: 3, rank: 2, star: 4, equ2Valid: 1, talentSite: 10 }], {
      heroYuanStr: '31_2,32_0',
    });
    // The shares in `atkPer` are 500 from a slot of the finished rank, 500 from the filled slot of
    // the current one, 100 from fate, 100 from the star and 500 from the passive skill: 1700
    // ten-thousandths on top of 1 give 1.17.
    const totals = HeroData.getHeroFightingDetaAttr(LEANDROS);
    // Parts of `atk`: level 30, rank 7, its slots 3, one slot of the current rank 2, fate 2000, star 4, passive skill
    // 20.
    expect([totals.atk, totals.atkPer.toFixed(2), totals.def]).toEqual([2066, '1.17', 3 + 9]);
    // With 1 as second argument only training counts: rank 7, slots of the finished rank 3 and the
    // current slot 2 give 12 attack, and the third slot of the finished rank gives 3 defence.
    expect(HeroData.getHeroFightingDetaAttr(LEANDROS, 1)).toMatchObject({ atk: 12, def: 3 });
    // A hero whom the player does not own has neutral totals: amounts of 0 and a factor of 1.
    expect(HeroData.getHeroFightingDetaAttr(ALDRIC)).toMatchObject({ atk: 0, atkPer: 1 });
  });

  it('are listed with gains before losses, and shares as percentages', () => {
    // The first argument holds the new values, the second the old ones. `bdmg` is a share, so its
    // gain of 250 reads as 2.5%; attack falls from 9 to 5. The gain comes first although `atk` is
    // the first key.
    expect(HeroData.getAttributeChange({ atk: 5, bdmg: 350 }, { atk: 9, bdmg: 100 })).toEqual([
      { des: 'Damage +2.5%', moveType: 0 },
      { des: 'Attack -4', moveType: 1 },
    ]);
  });
});

describe('skills', () => {
  // Removes the colour tags, so that the expected texts contain only the words and numbers.
  const plain = (text: string) => text.replace(/\[\/?color[^\]]*\]/g, '');

  // In the first row, level 3 gives 10 + 2 × (3 - 1) = 14. Skill 1 leads to 2, 2 calls 3, and 3
  // points back to 1, so the description must stop at a skill it has already told; skill 4 points
  // to itself. In the row for skill 5, 110 is the summoned unit's attack 100 plus its growth 10,
  // and 1100 is 1000 + 100. An unknown skill gives an empty text.
  it.each([
    [1, 3, 'hits 14. And 7. Again.'],
    [4, 1, 'Once.'],
    [5, 0, 'Calls 50%+110, 70%+1100'],
    [77, 1, ''],
  ])('describes skill %d at level %d with the skills that it triggers', (id, level, text) => {
    expect(plain(HeroData.getSkillDesc(id, level))).toBe(text);
  });

  // An awakened form has an id 5000000 higher: 1311002 becomes 6311002. The ids 4000011 and
  // 9000011 lie the same distance apart and both exist, but must not be taken for such a pair, so
  // the distance alone is not enough.
  it.each([
    [1311002, false, true],
    [6311002, true, true],
    [4000011, false, false],
    [9000011, false, false],
  ])('recognises awakened skills: %d', (id, awakened, hasBoth) => {
    expect([HeroData.isJXSkill(id), HeroData.isHaveJXSkill(id)]).toEqual([awakened, hasBoth]);
  });

  // The entries read kind:star:skill. From star 5 the next unlock is the third battle skill at
  // star 6; from star 9 it is a skill of the other kind at star 10. At the highest star the list
  // is empty.
  it('names the star that unlocks the next skill', () => {
    login([{ heroUid: 11, defId: LEANDROS, star: 5, sk1Lv: 1, sk2Lv: 1 }]);
    expect([
      HeroData.getHeroSkillByStar(LEANDROS, 5),
      HeroData.getHeroSkillByStar(LEANDROS, 9),
      HeroData.getHeroSkillByStar(LEANDROS, 10),
    ]).toEqual([['0:6:41001'], ['1:10:91001'], []]);
  });

  // One server level costs 2 books. From 1 to 6 that makes five levels and 10 books, from 4 to 6
  // two levels and 4 books. The first shown level is free.
  it('charges only for the server levels that are missing', () => {
    // Shown level 2 begins at server level 6. The second skill already has server level 4, so only two server levels
    // must be paid.
    expect([HeroData.getCostAry(2, 0, 3, 1), HeroData.getCostAry(2, 0, 3, 4), HeroData.getCostAry(1, 0, 3, 0)]).toEqual(
      [`3:${ItemId.BOOK_OF_ARMS}:10`, `3:${ItemId.BOOK_OF_ARMS}:4`, `3:${ItemId.BOOK_OF_ARMS}:0`],
    );
  });
});

describe('red dots', () => {
  const tab = FunctionManageIdx;
  // Each row gives the hero's fields, the items, the silver and the expected dot. The second star
  // needs 10 souls: 4 of his own and 6 common ones suffice, 4 and 5 do not. At star 5 souls and
  // silver are enough, but item 20601 is lacking. The fourth training slot requires level 9. A new
  // rank costs 1000 silver and shows no dot if that is all the player has, so 1001 is the smallest
  // amount that does.
  it.each<[string, number, HeroFields, Record<number, number>, number, boolean]>([
    ['a star with common souls', tab.HERO_ASCEND_STAR, {}, { 71001: 4, 20501: 6 }, 1000, true],
    ['a star with too few souls', tab.HERO_ASCEND_STAR, {}, { 71001: 4, 20501: 5 }, 1000, false],
    ['a star that also needs a stone', tab.HERO_ASCEND_STAR, { star: 5 }, { 71001: 10 }, 1000, false],
    ['the last star', tab.HERO_ASCEND_STAR, { star: 10 }, { 71001: 100 }, 9999, false],
    ['one slot that can be filled', tab.HERO_TRAINGING, {}, { 60102: 1 }, 1000, true],
    ['a slot above his level', tab.HERO_TRAINGING, {}, { 60104: 1 }, 1000, false],
    [
      'an advance for all of the silver',
      tab.HERO_TRAINGING,
      { equ1Valid: 1, equ2Valid: 1, equ3Valid: 1, equ4Valid: 1 },
      {},
      1000,
      false,
    ],
    ['a new rank', tab.HERO_TRAINGING, { equ1Valid: 1, equ2Valid: 1, equ3Valid: 1, equ4Valid: 1 }, {}, 1001, true],
    ['a skill below his level', tab.HERO_SKILL, { lv: 6 }, { 20024: 10 }, 1000, true],
    ['a skill that his level holds back', tab.HERO_SKILL, { lv: 5 }, { 20024: 10 }, 1000, false],
    ['a talent', tab.HERO_TALENT, { star: 4 }, { 141001: 2 }, 1000, true],
    ['a fate with a hero whom the player does not own', tab.HERO_ENTANGLEMENT, {}, {}, 1000, false],
  ])('%s', (_name, id, fields, items, silver, shown) => {
    login([{ heroUid: 11, defId: LEANDROS, ...fields }]);
    Object.assign(itemCounts, items, { [SILVER]: silver });
    // The amount of silver is kept in two places, the replaced item counts and the base
    // attributes. Both are set so that they agree whichever one is read.
    CharData.m_aryBaseAttr[SILVER] = silver;
    expect(HeroData.HeroGetRed(id, HeroData.getHeroById(LEANDROS)!)).toBe(shown);
  });

  it('show levels only for the five strongest heroes, stars for all heroes', () => {
    // The powers run from 100 to 600, so the first hero is sixth and just outside the strongest
    // five. His level and the books would otherwise be enough for the skill dot, as in the table
    // of cases above.
    login(
      [LEANDROS, ALDRIC, SORCHA, KENJI, GAVRO, YUAN_LI].map((defId, i) => ({
        heroUid: 11 + i,
        defId,
        power: 100 * (i + 1),
        lv: 6,
      })),
    );
    Object.assign(itemCounts, { 20024: 100, 71001: 10, [SILVER]: 1000 });
    const weakest = HeroData.getHeroById(LEANDROS)!;
    expect([HeroData.HeroGetRed(tab.HERO_SKILL, weakest), HeroData.HeroGetRed(tab.HERO_ASCEND_STAR, weakest)]).toEqual([
      false,
      true,
    ]);
    // A hero who can gain a star comes before stronger heroes.
    expect(
      Object.values(HeroData.getHero())
        .sort(HeroData.sortHero)
        .map((hero) => hero.id),
    ).toEqual([LEANDROS, YUAN_LI, GAVRO, KENJI, SORCHA, ALDRIC]);
  });
});

describe('requests', () => {
  it('assign the replies of two quick rank upgrades to the right heroes', () => {
    login([
      { heroUid: 11, defId: LEANDROS },
      { heroUid: 12, defId: ALDRIC },
    ]);
    // The reply names no hero, so the logic has to remember which request asked for whom. If both
    // replies reached the same hero, the ranks would be 3 and 1 instead of 2 and 2.
    HeroLogic.sendHeroUpRankReq(11);
    HeroLogic.sendHeroUpRankReq(12);
    const reply = { openSkill: 0, openSkillS: 0, upRankCount: 0 };
    // The number of a request is its place in `sent`, counted from 1, so these are the last two in
    // the order of sending.
    for (const asked of [sent.length - 1, sent.length])
      Requests._received(API.ProtoHero_HeroUpRankReq, asked, 1, () => HeroLogic.recvHeroUpRankReq(reply));
    expect([LEANDROS, ALDRIC].map((id) => HeroData.getHeroById(id)!.rank)).toEqual([2, 2]);
  });

  it("show a new quality before the hero's new record arrives", () => {
    login([{ heroUid: 11, defId: LEANDROS, quality: 4 }]);
    HeroLogic.sendHeroUpgradeQuality(11);
    // The reply carries only the uid, as a bigint, and not the new quality. The expected 5 is
    // therefore one above the quality 4 from the login.
    Requests._received(API.ProtoHero_HeroUpgradeQualityReq, sent.length, 1, () =>
      HeroLogic.recvHeroUpgradeQuality({ heroUid: 11n }),
    );
    expect(HeroData.getHeroById(LEANDROS)!.potential).toBe(5);
  });

  it('do not take the next troop update as the success of a refused star', () => {
    soldiers({ soldierInfo: [{ soldierId: 101, soldierUid: 5 }] });
    const calls = events(GameEventType.CAMP_SOLDIER_STAR, GameEventType.CAMP_UPDATA);
    CampLogic.sendBarracksUpgradeSoldierStar(101);
    // Result 700 stands for a refusal, where the successful replies in these tests use 1. It must
    // end the wait for the new star, because success shows only in a later troop update.
    Requests._received(API.ProtoBarracks_BarracksUpgradeSoldierStarReq, sent.length, 700, () => {});
    soldiers({ soldierInfo: [{ soldierId: 101, soldierUid: 5 }] });
    // Taking the calls out with `splice(0)` checks them and empties the same array that the
    // listeners fill, so the second attempt starts from nothing.
    expect(calls.splice(0)).toEqual([GameEventType.CAMP_UPDATA]);
    CampLogic.sendBarracksUpgradeSoldierStar(101);
    soldiers({ soldierInfo: [{ soldierId: 101, soldierUid: 5, star: 3 }] });
    expect(calls).toEqual([GameEventType.CAMP_SOLDIER_STAR, GameEventType.CAMP_UPDATA]);
  });

  it('unlock the skill of a new star and mark it as new', () => {
    login([{ heroUid: 11, defId: LEANDROS }]);
    // Place 2, counted from 1, unlocks index 1 of the battle skills, and 0 means no stationed
    // skill. The mark's key joins the hero's id 1001 and the skill's id 31001.
    HeroData.HeroStarUP(11, 2, 2, 0);
    expect(HeroData.getHeroById(LEANDROS)).toMatchObject({ star: 2, FSkLv: [1, 1, 0, 0] });
    expect([HeroData.HeroSkillNew, opened[0].fields.skillID]).toEqual([{ 100131001: true }, 31001]);
  });
});

describe('phantom cards', () => {
  // A phantom card as the server sends it, with bigint ids. A `bindUid` of 0 means that no hero
  // holds it.
  const card = (phantomBodyUid: number, heroSkinId: number, bindUid = 0) => ({
    phantomBodyUid: BigInt(phantomBodyUid),
    heroSkinId: BigInt(heroSkinId),
    bindUid: BigInt(bindUid),
    bindTrenchNum: '',
    bindUidType: '',
  });

  it("are listed in their hero's record", () => {
    // The cards must be known before the login, because the hero's record refers to them by uid.
    // His first place names card 2 and his second is empty, so card 1 is not listed.
    CharData.takePhantoms([card(1, 301), card(2, 302, 11)]);
    login([{ heroUid: 11, defId: LEANDROS, phantomBodyInfo: '1,true,2,302;2,false,0,0' }]);
    expect(HeroData.getHeroById(LEANDROS)!.aryPhantomCards).toEqual([card(2, 302, 11)]);
  });

  // Success uses up both cards and adds card 3 with the new skin. After a failure card 1 remains
  // and card 2 is lost. The reply describes only the resulting card, so the two used ones must be
  // known from the request.
  it.each([
    [1, 302, [[3, 302]]],
    [0, 301, [[1, 301]]],
  ])('are merged into a new card, or one of them remains (%d)', (isSuccess, skin, left) => {
    // The step before each test does not reset this list, so cards from an earlier test could
    // still be in it.
    CharData.m_phantomCards = [];
    CharData.takePhantoms([card(1, 301), card(2, 301)]);
    PlayerLogic.sendPlayerMakePhantomBodyReq([1, 2]);
    const phantomBodyInfo = card(isSuccess ? 3 : 1, skin);
    Requests._received(API.ProtoPlayer_PlayerActivatePhantomBodyReq, sent.length, 1, () =>
      PlayerLogic.recvMakePhantom({ isSuccess, phantomBodyInfo, rewardStr: '' }),
    );
    expect(CharData.m_phantomCards.map((one) => [Number(one.phantomBodyUid), Number(one.heroSkinId)])).toEqual(left);
    expect(CharData.getPhantomCardsByJob(-1, 4).length).toBe(1);
  });
});

describe('messages after an upgrade', () => {
  // The last column holds the delays of the timers that are started: 400 if the level did not
  // rise, 550 after a few levels, none on the level page, after ten levels, or when level 20 is
  // reached.
  it.each<[string, number, number, number, number[]]>([
    ['level that the books could not complete', 5, 5, -1, [400]],
    ['few levels', 5, 7, -1, [550]],
    ['few levels on the level page', 5, 7, 0, []],
    ['ten levels', 5, 15, -1, []],
    ['level of the player', 5, 20, -1, []],
  ])('show where to get books after a %s', (_name, lv, reached, heroUpdataType, delays) => {
    // The timer only records its calls, so the message itself never runs and the delay can be
    // checked at once. The real timer is put back at the end for the tests that follow.
    const once = vi.spyOn(timer, 'once').mockImplementation(() => {});
    login([{ heroUid: 11, defId: LEANDROS, lv }]);
    CharData.m_aryBaseAttr[20199] = 20;
    HeroData.inst.heroUpdataType = heroUpdataType;
    HeroData.HeroLvUP(11, reached, 0);
    expect(once.mock.calls.map(([delay]) => delay)).toEqual(delays);
    once.mockRestore();
  });

  it('send an event for each newly filled training slot', () => {
    login([{ heroUid: 11, defId: LEANDROS, equ1Valid: 1 }]);
    const slots: number[] = [];
    GameEventManager.on(GameEventType.HERO_TRAIN_EFFECT, slots, (slot: number) => slots.push(slot));
    // Slot 1 was filled before and slot 3 stays empty, so only 2 and 4 are new. Slots are counted
    // from 1 in the event.
    HeroData.HeroOneKeyTrain(11, [1, 1, 0, 1]);
    expect(slots).toEqual([2, 4]);
  });
});

describe('events and seasons', () => {
  it('remember the heroes whom recruitment has featured, also after its end', () => {
    // The replaced lookup reads this array at each call, so emptying it later ends both events in
    // the middle of the test.
    const running = [ActivityDefineType.HERORECUIT, ActivityDefineType.LIMITRECUIT];
    vi.spyOn(ActivityLogic.inst, 'getDataByDefineType').mockImplementation(
      (type) => (running.includes(type) ? {} : null) as never,
    );
    vi.spyOn(ActivityLogic, 'getActivityGodRecruitHeroID').mockReturnValue(SORCHA);
    vi.spyOn(ActivityLogic, 'getActivityRecruitHeroID').mockReturnValue(KENJI);
    // The second argument selects the kind of recruitment: hero 1004 is featured only in kind 1,
    // so the call without it is false.
    expect([HeroData.getIsShowAct(SORCHA), HeroData.getIsShowAct(KENJI), HeroData.getIsShowAct(KENJI, 1)]).toEqual([
      true,
      false,
      true,
    ]);
    running.length = 0;
    // No event is running any more, so the first hero can only be known from before. The second
    // was never featured.
    expect([HeroData.getIsShowAct(SORCHA), HeroData.getIsShowAct(GAVRO)]).toEqual([true, false]);
  });

  // Season 7 has no row in the Scope table and falls back to the last one, which lists 1003. In
  // season 0 there is no service across servers, so nobody is featured.
  it.each([
    [1, 1002, true],
    [1, 1003, false],
    [7, 1003, true],
    [0, 1002, false],
  ])('season %d features hero %d: %s', (season, heroId, expected) => {
    Object.assign(ManageBasis, { CrossServerLogic: { isCrossService: () => season > 0, getSeason: () => season } });
    expect(HeroData.isScopeHero(heroId)).toBe(expected);
  });
});

describe('messages after troops change their hero', () => {
  it.each<[string, Record<string, string>, string]>([
    ['takes free troops', { 11: '0,0,0,101,5' }, 'Shields follows H1001'],
    ['exchanges them with another hero', { 11: '0,0,0,101,5', 12: '0,0,0,102,6' }, 'Shields/H1001/Spears/H1002'],
  ])('a hero %s', (_name, heroStatus, text) => {
    login([
      { heroUid: 11, defId: LEANDROS },
      { heroUid: 12, defId: ALDRIC, armyDefId: 101 },
    ]);
    soldiers({
      soldierInfo: [
        { soldierId: 101, soldierUid: 5, ithero: 12, power: 50 },
        { soldierId: 102, soldierUid: 6, power: 70 },
      ],
    });
    // Names the hero for whom the player changed the troops. The message is told from his side, so
    // his troops and name come first, also in an exchange.
    HeroData.HeroBindUID = 11;
    HeroData.setHeroArmy({ heroStatus });
    // The hero's strength includes his new troops: 2333 of his own plus 50 of troop 101. Both
    // sides of the link must change, the hero's `itArmy` and the troop's `ithero`.
    expect([opened[0].fields.des, HeroData.getHeroById(LEANDROS), CampData.inst.getCamp(101)]).toMatchObject([
      text,
      { itArmy: 101, strength: 2333 + 50 },
      { ithero: LEANDROS },
    ]);
  });
});

it('reports the first city where all heroes are defeated, and does not take their troops away', () => {
  const states: Record<number, number> = {
    [LEANDROS]: HeroState.CITY_WAR,
    [ALDRIC]: HeroState.CITY_WAR,
    [SORCHA]: HeroState.CITY_WAR,
  };
  // Replaces the state lookup that answers 0 for everyone. Without the city war bit a hero never
  // counts as defeated in a city, and no notice would open.
  Object.assign(ManageBasis.PlayerGroupsData, { getHeroState: (id: number) => states[id] ?? 0 });
  login([
    { heroUid: 11, defId: LEANDROS, armyDefId: 101 },
    { heroUid: 12, defId: ALDRIC },
    { heroUid: 13, defId: SORCHA },
  ]);
  opened = [];
  const { DEAD, COMBAT } = HeroCityWarState;
  // In city 5 one hero still fights, so only city 6 is lost. The texts stop after three fields, so
  // the troop is undefined rather than 0, and `setTroopOfHero` is not called; this is why hero 11
  // keeps troop 101.
  HeroData.upDateHeroStatus({ heroStatus: { 11: `1,5,${DEAD}`, 12: `1,5,${COMBAT}`, 13: `1,6,${DEAD}` } });
  expect(opened.map(({ fields }) => fields.noticeParam)).toEqual(['6']);
  expect(HeroData.getHeroById(LEANDROS)!.itArmy).toBe(101);
});

it("shows other players' heroes, and any hero with all upgrades at their maximum", () => {
  // This record comes from another player, with its own attribute keys. Server level 7 is shown as
  // level 2, which begins at 6. Star 7 has awakened the first two battle skills, so their ids are
  // 5000000 higher.
  const shown = HeroData.inst.getHeroData(
    { defId: ALDRIC, star: 7, lv: 9, sk1Lv: 7, jobStr: '101:1013', propvalue: [5n] },
    false,
    ['atk'],
  );
  expect(shown).toMatchObject({
    name: 'H1002',
    attributes: { atk: 5 },
    FSkLv0: 2,
    FSkId: [5021002, 5031002, 41002, 51002],
    secondJob: 101,
    jobSite: 1013,
    strength: 2222,
  });
  // A shared hero carries only his id, so everything is taken at its maximum. Attack is 100 from
  // the hero's row, 100 from level 10, 10 from star 10, 6 from the slots of two ranks and 14 from
  // two rank upgrades. Defence is 18 talents plus 3 from each of the two ranks.
  expect(HeroData.inst.getHeroData({ id: ALDRIC, shareType: 1 }, true)).toMatchObject({
    star: 10,
    rank: 3,
    FSkLv3: 12,
    talentSite: 18,
    attributes: { atk: 100 + 100 + 10 + 6 + 14, def: 18 + 6, hit: 200 },
  });
});

describe('troop types', () => {
  it('have the values of the table until the server sends others', () => {
    // The same object must come back for a number and for a text, otherwise an update to one would
    // not show in the other.
    expect(CampData.inst.getCamp(101)).toBe(CampData.inst.getCamp('101'));
    soldiers({
      soldierInfo: [
        { soldierId: 101, soldierUid: 5 },
        { soldierId: 777, soldierUid: 6 },
      ],
    });
    // The message gives no star, so the 2 comes from the table's `initStar`. Troop 777 has no row:
    // it yields null and is not listed, which leaves one troop.
    expect(CampData.inst.getCamp(101)).toMatchObject({ uid: 5, star: 2, patk: 21, power: 2333, islock: 1 });
    expect([CampData.inst.getArmyData().length, CampData.inst.getCamp(777)]).toEqual([1, null]);
  });

  it('are listed if they can be activated, and the only missing item is recognised', () => {
    expect([
      CampData.inst.getCampByType(0, 2).length,
      CampData.inst.getCampByType(0, 0).map((troop) => troop.id),
    ]).toEqual([0, [101]]);
    // Troop 102 is hidden in the table and appears only once the player owns the 5 items that it
    // costs. Troop 101 still lacks its own.
    itemCounts[12102] = 5;
    expect(CampData.inst.getCampByType(0, 2).map((troop) => troop.id)).toEqual([102]);
    expect(CampData.inst.getShopItem(12101)).toBe(false);
  });

  // Stars 7, 9 and 10 awaken slots 1, 3 and 4 of the table, which are returned counted from 0;
  // star 8 awakens none, so star 7 leads on to 9. Below star 5 and at the last star both results
  // are -1.
  it.each([
    [5, 0, 7],
    [6, 0, 7],
    [7, 2, 9],
    [4, -1, -1],
    [10, -1, -1],
  ])('finds the skill that awakens after star %d', (star, slot, next) => {
    expect([CampData.inst.getNextJXSite(star), CampData.inst.getNextJXSite(star, 1)]).toEqual([slot, next]);
  });
});
