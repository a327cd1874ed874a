import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { renewWhenChanged } from '../core/renewals';
import { bonusesFromOthers } from '../player/bonuses';
import { on } from '../core/handlers';
import { fatesOf, heroesOf, type Hero } from './heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { sharedBonuses } from './heroBonuses';
import { heroProps, HERO_ATTRIBUTES, STATIONED_ATTRIBUTES, heroRecord } from './heroRecords';

// How clients receive heroes: all of them at the login, and later those that have changed.

export function heroOf(player: Player, uid: bigint): Hero {
  const hero = heroesOf(player)[String(uid)];
  need(hero);
  return hero;
}

/** Sends the power and the attributes of heroes. */
export function sendHeroProps(context: Context, changed: readonly Hero[]): void {
  const shared = sharedBonuses(context.player);
  context.push('ProtoHero_HeroUpdatePropReq', {
    heroProps: changed.map((hero) => heroProps(context.player, hero, shared)),
    propkey: [...HERO_ATTRIBUTES, ...STATIONED_ATTRIBUTES],
  });
}

/** What other players do can strengthen the player's heroes, for example the skills of his legion. */
renewWhenChanged(
  (context) => sendHeroProps(context, Object.values(heroesOf(context.player))),
  ({ player }) => bonusesFromOthers(player),
);

/** Sends whole hero records, for changes that `sendHeroProps` does not contain. */
export function sendHeroRecords(context: Context, changed: readonly Hero[]): void {
  const shared = sharedBonuses(context.player);
  context.push('ProtoHero_HeroUpdateInfoReq', {
    heroInfos: changed.map((hero) => heroRecord(context.player, hero, shared)),
    propkey: HERO_ATTRIBUTES,
    propskey: STATIONED_ATTRIBUTES,
  });
}

/** All heroes of the player and the bonds between them, for the login. */
on('ProtoHero_HeroGetHeroInfoReq', (_request, { player, now }) => {
  const heroes = Object.values(heroesOf(player));
  const shared = sharedBonuses(player);
  const { jobChanges, trainingItems } = dailyCountsOf(player, now);
  return {
    heroInfomap: Object.fromEntries(heroes.map((hero) => [hero.uid, heroRecord(player, hero, shared)])),
    heroYuanStr: Object.entries(fatesOf(player))
      .map(([id, level]) => `${id}_${level}`)
      .join(','),
    propkey: HERO_ATTRIBUTES,
    propskey: STATIONED_ATTRIBUTES,
    actHero: heroes.map((hero) => hero.id),
    changeJobTimes: jobChanges,
    upRankCount: trainingItems,
  };
});
