/*
 * Tells the client about a player's heroes and their troops, saves battle teams and handles
 * rewards that are heroes. Values are sent as bare lists, with propkey naming what stands at each
 * position.
 */
import { on } from '../handlers';
import { heroById, HERO_ATTRIBUTES, heroRecord, heroes, newHero, troopUid } from '../heroes';
import { HERO, onReward } from '../rewards';
import { row } from '../tables';
import { saveTeam, teams } from '../teams';

on('ProtoHero_HeroGetHeroInfoReq', (_request, { player }) => {
  const all = Object.values(heroes(player));
  return {
    heroInfomap: Object.fromEntries(all.map((hero) => [hero.uid, heroRecord(player, hero)])),
    propkey: HERO_ATTRIBUTES, actHero: all.map((hero) => hero.id),
  };
});

on('ProtoBarracks_BarracksGetSoldierInfoReq', (_request, { player }) => {
  // Troops have no records of their own here: they are derived from the heroes that lead one.
  const troops = Object.values(heroes(player)).filter((hero) => hero.troop);
  return {
    soldierInfos: troops.map((hero) => {
      const template = row('ARMY', hero.troop);
      return {
        soldierId: hero.troop, soldierUid: troopUid(player, hero.troop), lv: 1, star: Number(template?.initStar ?? 1), ithero: hero.uid,
        propvalue: [template?.patk, template?.pdef, template?.pmaxhp].map(Number),
      };
    }),
    propkey: ['atk', 'def', 'maxhp'], actArmy: troops.map((hero) => hero.troop),
  };
});

on('ProtoCampaign_CampaignBatsetupReq', ({ type, heroStr }, context) => {
  saveTeam(context, type, heroStr);
  // Reads the team back after saving, so the client learns what was stored and not what it sent.
  return { type, heroStr: teams(context.player)[type] };
});

onReward(HERO, (context, id) => {
  const { player } = context;
  // Looked up before the hero is made, as haveGot must tell whether he was there already.
  const known = heroById(player, id);
  if (!known) {
    const hero = newHero(player, heroes(player), id);
    context.push('ProtoHero_HeroUpdateInfoReq', { heroInfos: [heroRecord(player, hero)], propkey: HERO_ATTRIBUTES });
  }
  context.push('ProtoHero_HeroNewHeroReq', { heroDefId: id, haveGot: known ? 1 : 0 });
});
