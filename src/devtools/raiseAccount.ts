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
 * Number of requests from `waiting` that are sent every `EVERY_MS` milliseconds. The server ends sessions that send too
 * many requests.
 */
const AT_ONCE = 5;
const EVERY_MS = 100;
const PLENTY = 999_999_999;
const TRIES = { levels: 10, stars: 10, heroLevels: 14, training: 15, talents: 10, bonds: 7, mounts: 500, temple: 500 };
const HEROES = 1;
const TROOPS = 2;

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

let waiting: (() => unknown)[] = [];

function sendSome(): void {
  for (const send of waiting.splice(0, AT_ONCE)) send();
  if (!waiting.length) stop();
}

function stop(): void {
  waiting = [];
  timer.clear(stop, sendSome);
}

/** Called after each change of the troops: refines the next troop, until no troop has a value below its maximum. */
function GMHeroCampRefinement(): void {
  if (!HeroLogic.GMHeroCampRefinement2()) stopRefinement();
}

function stopRefinement(): void {
  GameEventManager.off(GameEventType.CAMP_UPDATA, stopRefinement, GMHeroCampRefinement);
}

/**
 * Adds items, then raises troops, heroes, temple and mount step by step. Stops when finished or when the player logs
 * out.
 */
export function GMHero(): void {
  const top = SysGameConfig.HERO_LV_MAX;
  const often = (count: number, send: () => unknown) => range(count).map(() => send);
  waiting = [
    ...ITEMS.map((itemId) => () => Requests.send(Proto.API.ProtoItem_ItemGmAddItemReq, { itemId, num: PLENTY })),
    ...CampData.inst
      .getArmyData()
      .flatMap(({ id, uid, lv }) => [
        ...(lv < top ? often(TRIES.levels, () => CampLogic.sendBarracksUpgrade(id, 0)) : []),
        ...often(TRIES.stars, () => CampLogic.sendBarracksUpgradeSoldierStar(id)),
        ...often(TRIES.stars, () => PictureBookLogic.sendUpgrade(TROOPS, uid)),
      ]),
    () => {
      GameEventManager.on(GameEventType.CAMP_UPDATA, stopRefinement, GMHeroCampRefinement);
      GameEventManager.event(GameEventType.CAMP_UPDATA);
    },
    ...Object.values(HeroData.getHero()).flatMap((hero) => {
      const { uid } = hero;
      return [
        ...(hero.lv < top ? often(TRIES.heroLevels, () => HeroLogic.sendHeroLvUseItem(uid, 1)) : []),
        () => HeroLogic.sendHeroOneKeyUpSkill(uid),
        ...often(TRIES.stars, () => PictureBookLogic.sendUpgrade(HEROES, uid)),
        ...often(TRIES.stars, () => HeroLogic.sendHeroUpStar(uid, hero.star + 1)),
        ...often(TRIES.training, () => {
          HeroLogic.sendHeroOneKeyTrain(uid);
          HeroLogic.sendHeroUpRankReq(uid);
        }),
        ...often(TRIES.talents, () => HeroLogic.sendActivateHeroTalent(uid, 1)),
      ];
    }),
    ...TemplateReader.getTemplateArray(TemplateReader.HEROYUAN).flatMap(({ id }) =>
      often(TRIES.bonds, () => Requests.send(Proto.API.ProtoHero_HeroUpgradeHeroYuanLvReq, { heroYuanUid: id })),
    ),
    ...often(TRIES.temple, () => TempleArtifactLogic.sendWeaponItemLv()),
    ...often(TRIES.mounts, () => PlayerLogic.sendMountUpRan()),
  ];
  timer.loop(EVERY_MS, stop, sendSome);
}

export const GMHeroHooks = {
  clearData(): void {
    stop();
    stopRefinement();
  },
};
