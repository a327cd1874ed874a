import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TempleArtifactLogic } from '../court/TempleArtifactLogic';
import { timer } from '../engine/Timers';
import { CampData } from '../hero/troops/CampData';
import { CampLogic } from '../hero/troops/CampLogic';
import { HeroData } from '../hero/heroes/HeroData';
import { HeroLogic } from '../hero/heroes/HeroLogic';
import { PictureBookLogic } from '../hero/pictures/PictureBookLogic';
import { PlayerLogic } from '../player/PlayerLogic';
import { Proto } from '../proto/Proto';

/**
 * Number of requests from `waitingRequests` that are sent every `EVERY_MS` milliseconds. The server ends sessions that
 * send too many requests.
 */
const REQUESTS_AT_ONCE = 5;
const EVERY_MS = 100;
const ITEM_COUNT = 999_999_999;
/** How often each request is sent: enough to reach the highest level. */
const ATTEMPTS = {
  levels: 10,
  stars: 10,
  heroLevels: 14,
  training: 15,
  talents: 10,
  bonds: 7,
  mounts: 500,
  temple: 500,
};
const HERO_BOOK = 1;
const TROOP_BOOK = 2;

const range = (count: number) => Array.from({ length: count }, (_, i) => i + 1);

const ITEMS = [
  10002,
  20080,
  20024,
  20701,
  20731,
  GameDataConfig.ARMY_XILIAN_ITEM,
  ...range(6).flatMap((t) => range(6).map((a) => 60_000 + 100 * t + a)),
  ...range(64).map((t) => 70_000 + t),
  ...range(64).map((t) => 12_100 + t),
  ...range(64).map((t) => 12_200 + t),
];

let waitingRequests: (() => unknown)[] = [];

function sendSome(): void {
  for (const send of waitingRequests.splice(0, REQUESTS_AT_ONCE)) send();
  if (!waitingRequests.length) stop();
}

function stop(): void {
  waitingRequests = [];
  timer.clear(stop, sendSome);
}

/** Called after each change of the troops: refines the next troop, until no troop has a value below its maximum. */
function GMHeroCampRefinement(): void {
  if (!HeroLogic.GMHeroCampRefinement2()) stopRefinement();
}

/** Refines all troops, one after the other: each refinement changes the troops, which starts the next one. */
function startRefinement(): void {
  GameEventManager.on(GameEventType.CAMP_UPDATA, stopRefinement, GMHeroCampRefinement);
  GameEventManager.event(GameEventType.CAMP_UPDATA);
}

function stopRefinement(): void {
  GameEventManager.off(GameEventType.CAMP_UPDATA, stopRefinement, GMHeroCampRefinement);
}

const repeat = (count: number, send: () => unknown) => range(count).map(() => send);

/** Requests that raise all troops: their levels, their stars and their entries in the picture book. */
function troopRequests(): (() => unknown)[] {
  const highestLevel = SysGameConfig.HERO_LV_MAX;
  return CampData.inst
    .getArmyData()
    .flatMap(({ id, uid, lv }) => [
      ...(lv < highestLevel ? repeat(ATTEMPTS.levels, () => CampLogic.sendBarracksUpgrade(id, 0)) : []),
      ...repeat(ATTEMPTS.stars, () => CampLogic.sendBarracksUpgradeSoldierStar(id)),
      ...repeat(ATTEMPTS.stars, () => PictureBookLogic.sendUpgrade(TROOP_BOOK, uid)),
    ]);
}

/** Requests that raise all heroes: levels, skills, picture book, stars, training with ranks, and talents. */
function heroRequests(): (() => unknown)[] {
  const highestLevel = SysGameConfig.HERO_LV_MAX;
  return Object.values(HeroData.getHero()).flatMap((hero) => {
    const { uid } = hero;
    return [
      ...(hero.lv < highestLevel ? repeat(ATTEMPTS.heroLevels, () => HeroLogic.sendHeroLvUseItem(uid, 1)) : []),
      () => HeroLogic.sendHeroOneKeyUpSkill(uid),
      ...repeat(ATTEMPTS.stars, () => PictureBookLogic.sendUpgrade(HERO_BOOK, uid)),
      // `hero.star` is read when the request is sent, so each request asks for the next star.
      ...repeat(ATTEMPTS.stars, () => HeroLogic.sendHeroUpStar(uid, hero.star + 1)),
      ...repeat(ATTEMPTS.training, () => {
        HeroLogic.sendHeroOneKeyTrain(uid);
        HeroLogic.sendHeroUpRankReq(uid);
      }),
      ...repeat(ATTEMPTS.talents, () => HeroLogic.sendActivateHeroTalent(uid, 1)),
    ];
  });
}

/**
 * Adds items, then raises troops, heroes, temple and mount step by step. Stops when finished or when the player logs
 * out.
 */
export function GMHero(): void {
  waitingRequests = [
    ...ITEMS.map((itemId) => () => Requests.send(Proto.API.ProtoItem_ItemGmAddItemReq, { itemId, num: ITEM_COUNT })),
    ...troopRequests(),
    startRefinement,
    ...heroRequests(),
    ...TemplateReader.getTemplateArray(TemplateReader.HEROYUAN).flatMap(({ id }) =>
      repeat(ATTEMPTS.bonds, () => Requests.send(Proto.API.ProtoHero_HeroUpgradeHeroYuanLvReq, { heroYuanUid: id })),
    ),
    ...repeat(ATTEMPTS.temple, () => TempleArtifactLogic.sendWeaponItemLv()),
    ...repeat(ATTEMPTS.mounts, () => PlayerLogic.sendMountUpRan()),
  ];
  timer.loop(EVERY_MS, stop, sendSome);
}

export const GMHeroHooks = {
  clearData(): void {
    stop();
    stopRefinement();
  },
};
