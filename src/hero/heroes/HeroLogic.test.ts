import { PubData } from '../../recruit/PubData';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { ActivityHeroCoupleData } from '../../activity/ActivityHeroCoupleData';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import { startHeadless } from '../../engine/testing/headless';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { HeroData } from './HeroData';
import { HeroDataClass } from './HeroDataClass';
import { HeroLogic } from './HeroLogic';
import { unionInForce } from './heroUnions';
import { connection, sent } from '../../core/testing/sentRequests';

const { API } = Proto;
const SOULS = 70;
const souls: Record<number, number> = {};
/**
 * Panels that `IsPanelShow` reports as open. Opening a panel only records it in `opened`, so a
 * test that needs it to stay open must add it here.
 */
const shown = new Set<number>();
/**
 * `ManageBasis` holds this very object, so tests must change its property. A new object would not
 * be noticed.
 */
const scene = { CurrSceneID: SceneType.HOME as number };
let opened: string[] = [];

beforeAll(() => {
  startHeadless();
  // A hero's ids follow from his `isShow`: 4 gives hero 104, whose souls are resource 74.
  TemplateReader.useTables({
    // A hero for each value of `isShow`.
    Hero: {
      key: ['id', 'name', 'isShow', 'needSoul', 'star', 'potential'],
      data: [0, 1, 2, 3, 4, 5].map((isShow) => [100 + isShow, `H${isShow}`, isShow, SOULS + isShow, 1, 3]),
    },
    HeroStar: { key: ['id', 'active'], data: [[1, '10,10']] },
    HeroUnion: {
      key: ['id', 'skill'],
      data: [
        [10001, 0],
        [20301, 9],
      ],
    },
    GameConfig: { key: ['id', 'data'], data: [[105027, '3']] },
    RateShow: { key: ['id', 'item', 'lv'], data: [[1, '4:104:1', 5]] },
    Couplehero: {
      key: ['id', 'hero'],
      data: [
        [1, '101,102'],
        [2, '1010,103'],
        [3, '101'],
        [4, '101'],
      ],
    },
    Language: { key: ['id', 'name'], data: [[105769, '{s1} belongs to a set']] },
  });
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => souls[Number(id)] ?? 0);
  vi.spyOn(FunctionManage.inst, 'IsOpenEx').mockReturnValue(true);
  Object.assign(ManageBasis, {
    ActivityLogic: {
      getDataByDefineID: (id: number) => (id === 69 ? { status: 1, temActivityPlan: { level1: '1' } } : null),
      getDataByDefineType: () => null,
    },
    SceneManage: scene,
    GameSocket: connection,
    PanelManage: {
      IsPanelShow: (id: number) => shown.has(id),
      getPanelUIParam: () => ({}),
      // A panel without a title is recorded by its bare name, since `filter(Boolean)` drops the
      // missing part.
      showPanel: (id: number, record: { strTitle?: string }) =>
        opened.push([PanelManageIdx[id], record.strTitle].filter(Boolean).join(': ')),
    },
  });
});

beforeEach(() => {
  HeroData.clearData();
  // Must run before `receiveLogin`: it removes the failure listener that the next line registers
  // again.
  HeroLogic.clearData();
  HeroLogic.receiveLogin();
  Requests.clearData();
  for (const id of Object.keys(souls)) delete souls[Number(id)];
  shown.clear();
  scene.CurrSceneID = SceneType.HOME;
  opened = [];
  CharData.m_aryBaseAttr = {};
});

/**
 * Uid and id are equal, so one number serves both for requests, which carry a uid, and for lookups
 * by id.
 */
const own = (id: number) => (HeroData.getHero()[id] = Object.assign(new HeroDataClass(), { id, uid: id }));

describe('new heroes', () => {
  it.each<[string, () => void, string[]]>([
    ['at home', () => {}, ['COMMON_HERO_SHOW']],
    ['in the tavern', () => shown.add(PanelManageIdx.PUB_DLG), []],
    ['after another card', () => shown.add(PanelManageIdx.COMMON_HERO_SHOW), ['COMMON_HERO_SHOW']],
    ['in a battle', () => (scene.CurrSceneID = SceneType.BATTLE), []],
  ])('%s', (_where, prepare, panels) => {
    prepare();
    HeroLogic.recvNewHero({ heroDefId: 104, haveGot: 0 });
    // The hero is stored as new even where no window opens, because `recvNewHero` does that before
    // it decides about the window. Hero 104 is in none of the sets, so no banner follows.
    expect([opened, HeroData.newHeroID, HeroLogic.getHeroMap[104]]).toEqual([panels, 104, true]);
  });

  it('show only one card when several copies are won at once', () => {
    // Owning the hero beforehand makes all three copies duplicates. The first opens the card and
    // is remembered; the other two find the card open for the same id.
    own(101);
    for (let i = 0; i < 3; i++) {
      HeroLogic.recvNewHero({ heroDefId: 101, haveGot: 1 });
      shown.add(PanelManageIdx.COMMON_HERO_SHOW);
    }
    expect(opened).toEqual(['COMMON_HERO_SHOW']);
  });

  it('are announced for the hero sets that still lack them', () => {
    // Set 3 is already claimed and set 4 already contains the hero. Set 2 lists 1010, which must
    // not match 101 as a piece of text. That leaves set 1, hence one banner.
    Object.assign(ActivityHeroCoupleData.inst, { ExtraRewardMap: { 3: true }, CoupleInfoMap: { 4: ['101'] } });
    HeroLogic.recvNewHero({ heroDefId: 101, haveGot: 0 });
    expect(opened).toEqual(['COMMON_HERO_SHOW', 'COMMON_ACHIEVE: H1 belongs to a set']);
    own(101);
    HeroLogic.recvNewHero({ heroDefId: 101, haveGot: 1 });
    expect([opened.slice(2), HeroLogic.getHeroMap[101]]).toEqual([['COMMON_HERO_SHOW'], false]);
  });
});

describe('heroes in lists', () => {
  const listed = (countSouls?: boolean) =>
    [100, 101, 102, 103, 104, 105].filter((id) => HeroLogic.getIsShowHero(id, countSouls));

  it('are shown by the condition in their row, by owned souls, and always if owned', () => {
    expect(listed()).toEqual([101]);
    // Hero 100 has 5 souls but stays hidden, because `isShow` 0 is rejected before souls are
    // counted. Hero 102 needs just one soul to appear.
    Object.assign(souls, { [SOULS]: 5, [SOULS + 2]: 1 });
    expect([listed(), listed(false)]).toEqual([[101, 102], [101]]);
    own(100);
    expect(listed()).toEqual([100, 101, 102]);
    vi.spyOn(CharData, 'vipLv', 'get').mockReturnValue(3);
    // True only for the second of the two calls made for hero 103, the one that passes a
    // recruitment kind.
    vi.spyOn(HeroData, 'getIsShowAct').mockImplementation((_id, kind) => kind === 1);
    vi.spyOn(RechargeLogic, 'isBuyZSK').mockReturnValue(true);
    // The `RateShow` row of hero 104 requires level 5: at 4 he is hidden, and at 5 he appears,
    // since only a higher requirement blocks him.
    PubData.current.recuitLv = 4;
    expect(listed(false)).toEqual([100, 101, 102, 103, 105]);
    PubData.current.recuitLv = 5;
    expect(listed(false)).toContain(104);
  });

  it('are separated by whether the player has enough souls', () => {
    // Ten souls are enough to activate a hero and nine are not, so the two heroes fall on either
    // side of the limit.
    Object.assign(souls, { [SOULS + 1]: 10, [SOULS + 4]: 9 });
    const ids = (mode: number) => HeroLogic.getNoTownedHero(mode).map(({ id, hadNeedSoul }) => [id, hadNeedSoul]);
    expect(ids(1)).toEqual([[101, 10]]);
    expect(ids(0)).toContainEqual([104, 9]);
  });
});

describe('replies', () => {
  // The default `sequence` is worked out at each call, so it means the request sent last. An older
  // request needs its own number.
  const answer = (code: number, errno = 1, deliver = () => {}, sequence = sent.length) =>
    Requests._received(code, sequence, errno, deliver);

  it('about a union open a window only for a new star, and show the items that a reset returns', () => {
    // Index 1 holds the union of type 2. Its level 2 is remembered on sending, so a reply with
    // level 2 opens nothing and one with level 3 opens the star window.
    own(101).heroUnion[1].lv = 2;
    const upgraded = (lv: number) => {
      HeroLogic.sendUpgradeHeroAttackReq(101, 2);
      answer(API.ProtoHero_UpgradeHeroAttackReq, 1, () => HeroLogic.recvUpgradeHeroAttackResp({ lv, num: 1 }));
    };
    upgraded(2);
    expect(opened).toEqual([]);
    upgraded(3);
    const hero = HeroData.getHeroById(101)!;
    expect([opened, hero.heroActUnion, unionInForce(hero)]).toEqual([['HERO_UNION_STAR'], 2, 2]);
    for (const item of ['', '3:70:5']) {
      // Type 0 stands for no single union: the handler then applies the returned level to all
      // four.
      HeroLogic.sendHeroAttackResetReq(101, 0);
      answer(API.ProtoHero_HeroAttackResetReq, 1, () => HeroLogic.recvHeroAttackResetResp({ lv: 0, num: 1, item }));
    }
    expect([opened.slice(1), hero.heroUnion.map(({ lv }) => lv), unionInForce(hero)]).toEqual([
      ['COMMON_OBTAIN_DIALOG'],
      [0, 0, 0, 0],
      0,
    ]);
  });

  it('allow training and floating texts again, also after a refusal', () => {
    const state = () => [HeroData.isTraining, HeroData.inst.isFloatWorld];
    HeroLogic.sendHeroTrain(101, 1);
    HeroLogic.sendHeroUpStar(101, 2);
    expect(state()).toEqual([true, false]);
    answer(API.ProtoHero_HeroUpStarReq, 3);
    // The training request was sent before the star request, hence the number one lower. Neither
    // refusal runs a reply handler, so both flags are restored by the listener for failed
    // requests.
    answer(API.ProtoHero_HeroTrainReq, 3, undefined, sent.length - 1);
    expect(state()).toEqual([false, true]);
  });
});
