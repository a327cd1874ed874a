import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { exchangePrice } from '../../src/hero/heroes/rules';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroById, qualityOf, type Hero } from './heroes';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { signsOf } from '../player/signs';
import { row, setting } from '../core/tables';
import { heroOf } from './heroUpdates';
import { HOUR } from '../../src/core/day';
import { NOT_EXCHANGED, PLACES_BOUGHT_FROM, END_EXCHANGE } from './heroPaths';

// Two related heroes can exchange the skills that they have in the same place. Both fight with the skill of the other
// one until the player ends the exchange. Then they have to wait before they can exchange these skills again.
//
// `Hero.exchanged` has an entry for each of the four places: "1005:0" while the skill is exchanged with hero 1005, then
// "0:1905069600" with the end of the cooldown in server seconds.

/** Entries "hero id:time" (see `Hero.exchanged`). */
const exchangesOf = (hero: Hero): string[] =>
  (hero.exchanged ??= [NOT_EXCHANGED, NOT_EXCHANGED, NOT_EXCHANGED, NOT_EXCHANGED]);
/** Name of the sign that marks a place as bought. */
const placeSign = (place: number) => `resonance3sSk${place + 1}`;

/** Whether the hero has learned the skill in this place, and it is neither exchanged nor on cooldown. */
function canExchange(hero: Hero, place: number, now: number): boolean {
  const [partner, cooldownEnd] = exchangesOf(hero)[place].split(':').map(Number);
  return hero.skills[place] > 0 && !partner && cooldownEnd <= now;
}

/** Whether the hero may exchange the skill in this place: the place was bought, or opened by his stars. */
function isPlaceOpen(context: Context, hero: Hero, place: number): boolean {
  if (Number(row('HERO', hero.id)?.potential) >= PLACES_BOUGHT_FROM) return !!signsOf(context)[placeSign(place)];
  return hero.star >= Number(setting(Setting.EXCHANGE_STARS).split(',')[place]);
}

/** Ids of the heroes who can exchange the skill in this place with a hero. The table has "id,id|id|…" by place. */
const relatedHeroes = (hero: Hero, place: number): string[] =>
  String(row('HERO', hero.id)?.relationHeros).split('|')[place]?.split(',') ?? [];

/** Two related heroes of the same quality exchange their skills in the same place. Returns the second hero. */
function beginExchange(context: Context, hero: Hero, place: number, partnerUid: bigint): Hero {
  const partner = heroOf(context.player, partnerUid);
  const isRelated = relatedHeroes(hero, place).includes(String(partner.id));
  need(isRelated && qualityOf(hero) === qualityOf(partner), Text.CONDITIONS_NOT_MET);
  const pair = [hero, partner];
  const arePossible = pair.every(
    (member) => canExchange(member, place, context.now) && isPlaceOpen(context, member, place),
  );
  need(arePossible, Text.CONDITIONS_NOT_MET);
  // The player pays for both heroes, for each by his quality.
  const prices = pair.flatMap(({ id }) =>
    exchangePrice(setting(Setting.EXCHANGE_PRICES), Number(row('HERO', id)?.potential)),
  );
  pay(context, prices.join(','));
  // "hero id:end of the cooldown". The cooldown begins only when the exchange ends.
  exchangesOf(hero)[place] = `${partner.id}:0`;
  exchangesOf(partner)[place] = `${hero.id}:0`;
  return partner;
}

/** Both heroes get their own skills back and must wait before they can exchange them again. Returns the second hero. */
function endExchange({ player, now }: Context, hero: Hero, place: number): Hero {
  const [partnerId] = exchangesOf(hero)[place].split(':');
  const partner = heroById(player, Number(partnerId));
  need(partner);
  const cooldownHours = Number.parseFloat(setting(Setting.EXCHANGE_REST));
  const cooldown = `0:${Math.floor(now + HOUR * cooldownHours)}`;
  exchangesOf(hero)[place] = exchangesOf(partner)[place] = cooldown;
  return partner;
}

/** Begins or ends the exchange of a skill between two heroes. */
on('ProtoHero_HeroResonanceReq', ({ heroUid, resonanceUid, skillIndex, type }, context) => {
  const place = skillIndex - 1;
  const hero = heroOf(context.player, heroUid);
  need(exchangesOf(hero)[place]);
  const partner =
    type === END_EXCHANGE ? endExchange(context, hero, place) : beginExchange(context, hero, place, resonanceUid);
  return { heroUid, resonanceUid: partner.uid, skillIndex, resonanceSks: exchangesOf(hero)[place] };
});

/** Buys a place for exchanged skills, for all heroes whose places do not open with stars. */
on('ProtoHero_HeroOpen3sResonanceLocationReq', ({ skillIndex }, context) => {
  const price = setting(Setting.EXCHANGE_PLACE_PRICES).split(',')[skillIndex - 1];
  const sign = placeSign(skillIndex - 1);
  const signs = signsOf(context);
  need(price && !signs[sign]);
  pay(context, price);
  signs[sign] = String(Math.floor(context.now * 1000));
  context.push('ProtoPlayer_PlayerGetComRwdSignReq', { cover: 1, signMap: { [sign]: signs[sign] } });
  return { skillIndex };
});
