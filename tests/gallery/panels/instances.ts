/*
 * Puts the player in the middle of each battle mode and supplies the arguments of the matching
 * panels. There is one filling function per mode. Most begin with heroes(), because teams and
 * lists refer to stored heroes, and then pass a made-up response to the receiving method of the
 * mode's logic class, so the state is built by the same methods that handle responses. Some also
 * set fields directly. fillAllModes runs several of them for the panels that show many modes
 * together. Times are relative to the current time, so that running events stay open.
 */
import { updateActivityBaseInfo } from '../../../src/activity/receivedActivities';
import { FunctionManageIdx } from '../../../src/core/FunctionManageIdx';
import { GameEventManager } from '../../../src/core/GameEventManager';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { GameEventType } from '../../../src/core/GameEventType';
import { HeroData } from '../../../src/hero/heroes/HeroData';
import { CharData } from '../../../src/player/CharData';
import { decode } from '../../../src/proto/Proto';
import { ChallengeTaskData } from '../../../src/pve/challengeTasks/ChallengeTaskData';
import { FBInteriorLogic } from '../../../src/pve/council/FBInteriorLogic';
import { InstanceBZLLLogic } from '../../../src/pve/breakingRanks/InstanceBZLLLogic';
import { InstanceDFDJLogic } from '../../../src/pve/peakDuel/InstanceDFDJLogic';
import { InstanceDWLogic } from '../../../src/pve/jointAssault/InstanceDWLogic';
import { InstanceGWLRLogic } from '../../../src/pve/monsterHunt/InstanceGWLRLogic';
import { InstanceJDZYLogic } from '../../../src/pve/provingGround/InstanceJDZYLogic';
import { InstanceWJSLLogic } from '../../../src/pve/endlessTrial/InstanceWJSLLogic';
import { InstanceXBLogic } from '../../../src/pve/treasureHunt/InstanceXBLogic';
import { InstanceYXSLLogic } from '../../../src/pve/trials/InstanceYXSLLogic';
import { InstanceYXYZLogic } from '../../../src/pve/expedition/InstanceYXYZLogic';
import { InstanceZSXYLogic } from '../../../src/pve/west/InstanceZSXYLogic';
import { ShopLogic } from '../../../src/shop/ShopLogic';
import { VipData } from '../../../src/shop/vip/VipData';
import { TowerData } from '../../../src/pve/tower/TowerData';
import { TowerLogic } from '../../../src/pve/tower/TowerLogic';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';
import { fullShop } from './shop';
import { partOf } from '../../../src/core/testing/partOf';

/**
 * Starts from an empty message, so fields that are not passed keep their decoded defaults.
 */
const data = (fields: object) => Object.assign(decode('ProtoMission.ChallengeData', new Uint8Array()), fields);

function challenges(): void {
  // Both modes get the same three entries: 3 wins, 12 wins and one without a value of its own.
  for (const funId of [FunctionManageIdx.INSTANCE_HERO_CHAPTER, FunctionManageIdx.INSTANCE_DFDJ])
    ChallengeTaskData.inst.update({
      funId,
      data: { 0: data({ value: { win: 3 } }), 1: data({ value: { win: 12 } }), 2: data({}) },
    });
}

function trials(): void {
  heroes();
  challenges();
  const stars = { 101: 3, 102: 3, 103: 2, 104: 3, 105: 3, 201: 3, 202: 1 };
  // Object.entries turns the ids into strings, so they are converted back: key '103' holds { id:
  // 103, star: 2 }.
  InstanceYXSLLogic.data.init({
    starRewards: { 1: '5,10' },
    trialsInfo: Object.fromEntries(Object.entries(stars).map(([id, star]) => [id, { id: Number(id), star }])),
    buyTimes: 0,
    count: 1,
  });
}

function provingGrounds(): void {
  heroes();
  // Chapter 3 gives open 1, pass 302 and a hero list under 303, the stage after the passed one. It
  // is the only open chapter, and the stars below belong to its stages 301 and 302.
  const chapter = (id: number) => ({
    id,
    open: Number(id === 3),
    pass: id * 100 + 2,
    heros: { [id * 100 + 3]: '1102,1107,1205' },
  });
  InstanceJDZYLogic.recvInstanceJDZYGetInfo({
    chaptersInfo: [1, 2, 3, 4, 5, 6, 7].map(chapter),
    stars: { 301: 3, 302: 2 },
  });
}

function endless(): void {
  heroes();
  // The current stage, 24, is one past the highest one passed, 23.
  InstanceWJSLLogic.recvGetInfo({
    highPass: 23,
    nowPass: 24,
    rewards: '5,10,15',
    resetTimes: 1,
    challengeTimes: 0,
    endlessPassInfo: [{ playerUid: 1001n, name: 'Berengar', icon: 1016, nowPass: 27 }],
    lastPassPower: 210_000n,
  });
  // Rankings start at 0 and the best stage falls by 7 per row: 60, 53, 46, 39. The player's own
  // rank of 12 lies outside this list.
  InstanceWJSLLogic.recvGetRank({
    ownRank: 12,
    allRank: ['Berengar', 'Isolde', 'Theodric', 'Marcella'].map((name, i) => ({
      ranking: i,
      name,
      highPass: 60 - 7 * i,
      icon: 1016,
      playerUid: BigInt(1001 + i),
      armyName: 'WLF',
      headFrame: `${[1016, 1009, 1023, 1012, 1102][i]}:0`,
    })),
  });
  InstanceWJSLLogic.recvCampainGElessElite({ eliteInfo: ['3:1', '2:0'], challengeTimes: 0, buyTimes: 0 });
}

function ranks(): void {
  heroes();
  InstanceBZLLLogic.recvInstanceBZLLGetInfo({
    pass: [1],
    resetCount: 0,
    surplusMopUpCount: 3,
    seconds: 0n,
    layerPass: 1,
    heroId: '',
    fail: 0,
    alreadyPassCount: 1,
  });
}

function expedition(): void {
  heroes();
  // Twelve stages numbered from 0. The first five have status 1 and the rest status 2.
  InstanceYXYZLogic.recvYXYZInfo({
    heroExpeditionIn: Array.from({ length: 12 }, (_, stage) => ({
      ...decode('ProtoCampaign.HeroExpeditionIn', new Uint8Array()),
      level: 20,
      name: 'Berengar',
      status: stage < 5 ? 1 : 2,
      passId: stage,
      power: 150_000n,
      defense: [1102, 1107, 1205, 1209, 1313].map((heroId) => ({
        ...decode('ProtoCampaign.DefenseHero', new Uint8Array()),
        heroId: BigInt(heroId),
        hp: 10_000,
      })),
    })),
    costTimes: 0,
    highPass: 7,
    isSweep: 0,
    attack: [],
    winTime: 0n,
    passReward: '2',
  });
}

function duels(): void {
  heroes();
  challenges();
  // Each duel takes its stages from the InstStr column of its template. The first stage of hero
  // 1001 gets '1102_38000' and the next '1102_44000', since the power grows by 6000 per stage.
  // Only the second duel has state 1.
  InstanceDFDJLogic.recvDianFengInfo({
    infos: [1001, 1006, 1016, 1008].map((heroDefId, i) => ({
      heroDefId,
      state: Number(i === 1),
      checkPoint: i,
      data: Object.fromEntries(
        String(TemplateReader.getTemplateById(TemplateReader.FB_DIANFENG, heroDefId)?.InstStr)
          .split(',')
          .map((level, at) => [level, `${[1102, 1107, 1205, 1209][i]}_${38_000 + 6000 * at}`]),
      ),
    })),
    refreshCost: 20,
    giftState: 0,
    victoryTimes: 1,
    refreshTimes: 1,
  });
  InstanceDFDJLogic.rewardInfo = { starTotalNum: 9, rate: 1.3, refreshCost: 10 };
  // Stars fall by 5 per row, from 40 to 20. The player's 12 stars in selfInfo fit below the last
  // row.
  InstanceDFDJLogic.rankInfo = ['Berengar', 'Isolde', 'Theodric', 'Marcella', 'Rowena'].map((nameString, i) => ({
    playuid: 1001 + i,
    nameString,
    starNum: 40 - 5 * i,
    playerhead: String([1016, 1009, 1023, 1012][i]),
    factionID: 0,
  }));
  InstanceDFDJLogic.selfInfo = { rank: 14, starNum: 12 };
}

/** A treasure hunt with every kind of cell. The player's heroes are in the third row. */
function treasureHunt(): void {
  heroes();
  // The reset time lies 100 seconds in the past.
  InstanceXBLogic.recvGetInfo({
    ...decode('ProtoCampaign.CampaignExplorationInfoResp', new Uint8Array()),
    sweep: 2,
    power: 64,
    val: 38,
    resetTime: BigInt(Math.floor(CharData.time - 100)),
    maxFid: 3,
  });
  const own = Object.values(HeroData.getHero()).slice(0, 12);
  // Makes one 'uid,hp,0,0' entry per hero, joined by semicolons. Only the first hero of a team
  // takes the given hp and the others have 10,000, so team(0, 0) starts with a hero at 0. If fewer
  // heroes exist than first, the slice is empty and so is the string.
  const team = (first: number, hp: number) =>
    own
      .slice(first, first + 5)
      .map(({ uid }, i) => [uid, i ? 10_000 : hp, 0, 0].join())
      .join(';');
  InstanceXBLogic.recvGetTeamInfo({ teamArr: [team(0, 0), team(5, 4200), ''] });
  // There are eight rows of five cells. The first two rows have one marked cell each, and the
  // other six have none.
  InstanceXBLogic.recvGetFBInfo({
    fbData: {
      floor: 3,
      index: 3,
      exinfos: ['00100', '01000', ...Array.from({ length: 6 }, () => '00000')],
      val: 38,
      buffs: '3001,3001,3003',
      curinfos: [1, 1],
    },
    npcInfo: { 2: '1102,6000,0,0' },
    npcDesc: { 7001: 'Scouts|1107', 7002: 'Bandits|1102', 7003: 'Deserters|1205', 7004: 'Raiders|1209' },
  });
}

/** A player with progress in all battle modes. */
function fillAllModes(): void {
  // The calls repeat heroes() and challenges() several times, so both have to be repeatable
  // without harm to what earlier calls stored.
  trials();
  endless();
  expedition();
  ranks();
  provingGrounds();
  assault();
  treasureHunt();
  const price = (type: number, count: number) => VipData.setChallengeCount(type, count);
  price(103, 2);
  // The expiry is 20 days ahead, in whole seconds as BigInt requires.
  FBInteriorLogic.recvPlayerGetInteriorInfoReq({
    interior: { settings: { 4: '104_1_0_0', 7: '2_1' }, expire: BigInt(Math.floor(CharData.time + 20 * 86_400)) },
  });
}

/**
 * Index 0 stands for the player and takes his uid, while others get 1000 + i. For example,
 * member('Isolde', 1, 1) gives '1001,1009:0,Isolde,129000,1,27,0'. There are three icons, so i
 * must stay between 0 and 2.
 */
const member = (name: string, i: number, state = 0, assists = 0) =>
  [
    i ? 1000 + i : CharData.playerUid,
    `${[1016, 1009, 1023][i]}:0`,
    name,
    120_000 + 9000 * i,
    state,
    27,
    assists,
  ].join();

/**
 * Passing info puts the player in room 7, so the uid inside info should be 7 too. Without it the
 * room uid is 0.
 */
function assault(info?: object): void {
  heroes();
  challenges();
  InstanceDWLogic.recvGetInfo({
    id: 3,
    uid: info ? 7 : 0,
    wordTime: 0,
    factionTime: 0,
    npcData: { 1: '1102', 2: '1107', 3: '1205', 4: '1209', 5: '1313' },
    surplusCount: 2,
    buyCount: 0,
    surplusAssistCount: 3,
    info: partOf(info),
  });
}

/**
 * A western campaign in progress. `settled` is the last stage at which the player has accepted or declined the offered
 * buff.
 */
function west(settled = 205): void {
  heroes();
  // Turns { 105: 2 } into [{ id: 105, str: '2' }], the form used for floors and buffs.
  const pairs = (values: Record<number, number>) =>
    Object.entries(values).map(([id, value]) => ({ id: Number(id), str: String(value) }));
  // Stage ids are 100 times the chapter plus a position from 1, so chapter(2, 5, 2) covers 201 to
  // 205 with 2 stars each.
  const chapter = (id: number, stages: number, stars: number) =>
    Object.fromEntries(Array.from({ length: stages }, (_, i) => [100 * id + i + 1, stars]));
  const uids = Object.values(HeroData.getHero()).map(({ uid }) => uid);
  // The totals match the stages: hstar is 10 * 3 + 9 * 2 = 48 and nstar is 10 * 3 + 5 * 2 = 40.
  // Change them together. A settled value of 205 gives buffs at 105, 110 and 205, while 105 leaves
  // only the first.
  InstanceZSXYLogic.recvGetInfo({
    hfloor: pairs({ ...chapter(1, 10, 3), ...chapter(2, 9, 2) }),
    nfloor: pairs({ ...chapter(1, 10, 3), ...chapter(2, 5, 2) }),
    hstar: 48,
    nstar: 40,
    ustar: 15,
    buff: pairs(settled > 110 ? { 105: 2, 110: 3, 205: 1 } : { 105: 2 }),
    teams: `1:${uids.slice(0, 3).join(':')}`,
    btimes: 0,
    ftimes: 0,
    stars: '5,15',
  });
}

function tower(): void {
  heroes();
  challenges();
  // In milliseconds, unlike CharData.time itself.
  const now = CharData.time * 1000;
  const uids = Object.values(HeroData.getHero()).map(({ uid }) => uid);
  // Only the player's own entries list heroes, the first five stored. Entries of others have an
  // empty heroStr.
  const team = (playerUid: number, name: string, layer: number, position: number, first: number, index = 1) => ({
    ...decode('ProtoCampaign.TowerForeverObj', new Uint8Array()),
    playerUid: BigInt(playerUid),
    name,
    brief: 'WLF',
    headFrame: `${first}:0`,
    level: 30,
    power: 280_000n,
    first,
    layer,
    position,
    index: BigInt(index),
    heroStr: playerUid === CharData.playerUid ? uids.slice(0, 5).join() : '',
  });
  // The player has two teams, told apart by index: the first holds position 2 on layer 10, and the
  // second is at layer 0.
  const own = [
    team(CharData.playerUid, CharData.charName, 10, 2, 1016),
    team(CharData.playerUid, CharData.charName, 0, 0, 1009, 2),
  ];
  const others = [
    team(1001, 'Berengar', 9, 1, 1023),
    team(1002, 'Isolde', 8, 2, 1012),
    team(1003, 'Theodric', 11, 4, 1008),
  ];
  // The player's placed team appears in both lists. The event opened 1e8 milliseconds ago, about
  // 28 hours, and ends after the same span.
  TowerLogic.recvCampaignTowerForeverInfoResp({
    towerForeverObj: [own[0], ...others],
    ownTowerForeverObj: own,
    openTime: BigInt(Math.floor(now - 1e8)),
    endTime: BigInt(Math.floor(now + 1e8)),
    highPass: 10,
    buyTimes: 0,
    count: 0,
    layerNum: 0,
  });
  TowerLogic.recvCampaignTowerForeverRankResp({ towerForeverObj: [others[1], others[0], own[0]] });
}

function hunt(hunterLv = 306): void {
  heroes();
  const now = CharData.time;
  // The rows mix strings and numbers, so TypeScript types each element as either one. The String
  // and Number calls narrow them to what the message fields need.
  InstanceGWLRLogic.mounterHunterResp({
    monsterHunter: [
      ['Raider Farrokh', 1017, 2, 0],
      ['Outlaw Itzel', 1312, 4, 11],
      ['Terror Rashad', 1016, 6, 22],
      ['Wayra the Untamed', 3005, 6, 11],
    ].map(([name, leader, monsterPotential, status], index) => ({
      ...decode('ProtoPlayerMonsterHunter.MonsterHunter', new Uint8Array()),
      factionHelpNum: 1,
      index,
      name: String(name),
      leader: Number(leader),
      monsterPotential: Number(monsterPotential),
      status: Number(status),
      npcLv: 26,
      power: BigInt(200_000 + 30_000 * index),
      summonMonsterTime: now - 200,
      wildMonsterHPRate: '6400',
      dropItem: '3:20817:9,3:10002:3500,3:10030:12',
    })),
  });
  // Removes the hunter left by an earlier sample, so the response below is handled with no
  // previous hunter in place.
  InstanceGWLRLogic.inst.playerHunter = null;
  InstanceGWLRLogic.getPlayerHunterResp({
    playerHunter: {
      ...decode('ProtoPlayerMonsterHunter.PlayerMonsterHunterInfo', new Uint8Array()),
      hunterLv,
      hunterExp: 9,
      summonHunterNum: 2,
      refreshHunterNum: 1,
    },
  });
}

/**
 * Three running ladders, which are series of battles. The player has won six battles of the first, none of the second
 * and two of the third.
 */
function ladders(): void {
  heroes();
  // rows(101, 6) gives ten battles, 101 to 110: the first six have status 2 and the last four
  // status 0.
  const rows = (first: number, won: number) =>
    Object.fromEntries(
      Array.from({ length: 10 }, (_, i) => [
        first + i,
        { ...decode('ProtoActivity.ActivityProcInfo', new Uint8Array()), status: i < won ? 2 : 0 },
      ]),
    );
  const now = CharData.time;
  // Runs from one day ago until three days ahead, in milliseconds. The times are rounded before
  // BigInt, which rejects fractions.
  const run = (planid: number, first: number, won: number) => ({
    ...decode('ProtoActivity.ActivityBaseInfo', new Uint8Array()),
    activityId: planid,
    planid,
    status: 1,
    startTime: BigInt(Math.floor(now - 86_400)) * 1000n,
    endTime: BigInt(Math.floor(now + 3 * 86_400)) * 1000n,
    selfInfo: { ...decode('ProtoActivity.ActivitySelfInfo', new Uint8Array()), detailInfos: rows(first, won) },
  });
  // The plan ids 90 to 92 are what the samples below pass as tab.
  for (const activity of [run(90, 101, 6), run(91, 201, 0), run(92, 301, 2)]) updateActivityBaseInfo(activity, true);
}

export const panels: PanelSamples = {
  // The arrow keeps hunterLv at its default, whatever arguments the caller passes to the sample.
  INSTANCE_GWLR: () => hunt(),
  INSTANCE_GWLR_EXAM: () => hunt(310),
  INSTANCE_GWLR_UPGRADE() {
    hunt();
    return { oldLv: 310, newLv: 401 };
  },
  TOWER_MAIN: tower,
  TOWER_BUFF() {
    tower();
    // The same layer goes into the lookup and the argument. It is one above the player's layer 10.
    return { layer: 11, aryBuff: TowerData.inst.getResonateBuff(11) };
  },
  INSTANCE_ZSXY: () => west(),
  INSTANCE_ZSXY_BATTLE() {
    west();
    // The first stage after 205, the last one with stars in nfloor.
    return { tempId: 206 };
  },
  INSTANCE_ZSXY_MALL: () => west(),
  // With 105 the buffs of 110 and 205 are left out, so the stages after 105 are not settled yet.
  INSTANCE_ZSXY_BUFF: () => west(105),
  INSTANCE_ZSXY_HERO: () => west(),
  FB_INTERIOR: fillAllModes,
  FB_INTERIOR_CHALLENGE: fillAllModes,
  FB_INTERIOR_XB: fillAllModes,
  FB_INTERIOR_CARD_SET: fillAllModes,
  COM_CHOOSE_BATCH() {
    fillAllModes();
    return { fbId: FunctionManageIdx.INSTANCE_HERO_CHAPTER };
  },
  INSTANCE_XB: treasureHunt,
  INSTANCE_XB_TEAM: treasureHunt,
  INSTANCE_XB_HELP: treasureHunt,
  INSTANCE_XB_SELECT_TEAM() {
    treasureHunt();
    // 7002 is one of the keys of npcDesc in treasureHunt().
    return { tempId: 3003, colId: 2, batId: 7002 };
  },
  INSTANCE_XB_RESULT() {
    treasureHunt();
    InstanceXBLogic.inst.m_resultAwards = ['3:20814:8,3:10002:720', '3:20147:4,3:20814:160,3:10001:50'];
    return { tab: 3, curinfos: [4, 3] };
  },
  ACTIVITY_GOD_WILL_CHALLENGE() {
    ladders();
    return { tab: 90 };
  },
  ACTIVITY_GOD_WILL_CHALLENGE_TOTAL: ladders,
  ACTIVITY_TIMELIMIT_ACT_SINGLE() {
    ladders();
    // The third ladder, with two battles won.
    return { tab: 92 };
  },
  INSTANCE_DW: () => assault(),
  INSTANCE_DW_TEAM: () =>
    assault({ uid: 7, instId: 4, password: '12', otherInfos: [member('Aldric', 0), member('Isolde', 1, 1)] }),
  INSTANCE_DW_TEAM_LIST() {
    assault();
    // Both rooms use instId 4, the same number that is returned as passID, so the list belongs to
    // the stage being shown.
    const open = (uid: number, ...names: string[]) => ({
      uid,
      instId: 4,
      password: uid === 9 ? '*' : '',
      otherInfos: names.map((name, i) => member(name, i)),
    });
    InstanceDWLogic.recvGetRoomList({ infos: [open(8, 'Isolde'), open(9, 'Berengar', 'Marcella')] });
    return { passID: 4 };
  },
  INSTANCE_DW_TEAM_PASSWORD() {
    assault();
    return { type: 0, passID: 4 };
  },
  INSTANCE_DW_TEAM_XIEZHU: () => assault(),
  INSTANCE_DFDJ: duels,
  INSTANCE_DFDETAIL() {
    duels();
    // Read back from the logic class, so duels() has to run first. Index 2 is repeated as idx in
    // the argument and must stay the same.
    const { heroId: id, data } = InstanceDFDJLogic.dFData[2];
    return { id, idx: 2, hadIdx: 1, data };
  },
  INSTANCE_DFREWARDS() {
    duels();
    return InstanceDFDJLogic.rewardRecord;
  },
  INSTANCE_RANK: duels,
  INSTANCE_YXYZ: expedition,
  INSTANCE_YXYZ_SHOP: () => {
    // The sample returns no argument. The panel depends on the expedition and on both shops being
    // filled beforehand.
    expedition();
    fullShop(ShopLogic.SHOP_TYPE_YXYZ_NORMAL);
    fullShop(ShopLogic.SHOP_TYPE_YXYZ_NOBLE);
  },
  INSTANCE_BZLL: ranks,
  INSTANCE_JDZY: provingGrounds,
  INSTANCE_WJSL: endless,
  INSTANCE_WJELITE: endless,
  INSTANCE_LIST: trials,
  INSTANCE_YXSL: trials,
  COMMON_CHALLENGE_TASK() {
    challenges();
    return { funid: FunctionManageIdx.INSTANCE_HERO_CHAPTER };
  },
  // The listener is registered while the argument is being built, before the panel can report that
  // it is shown. It fires once, so panels opened later do not raise the event again.
  TURNOVER() {
    // The window shows its reward cards only after this event, which the game normally raises at the end of a battle.
    GameEventManager.once(GameEventType.PANEL_SHOW_SUCCESS, null, () =>
      GameEventManager.event(GameEventType.BEGION_TURN_OVER),
    );
    return { type: 103, dropStr: '3:12101:1,3:12101:2,3:20077:3,3:10002:1000,3:20811:6' };
  },
};
