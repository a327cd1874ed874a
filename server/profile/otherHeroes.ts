/*
 * Answers requests to look at a hero or a troop of another player. Each handler finds the army's
 * owner, then the hero or troop among his own, and refuses if either is absent. The reply joins
 * the record of that one unit with the owner's general bonuses from `strengths`, to which each
 * handler adds an entry that applies to its unit alone.
 */
import { splitList } from '../../src/core/splitList';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { attributesOf, LEVEL } from '../player/attributes';
import { basicBonuses } from '../player/bonuses';
import { on } from '../core/handlers';
import { fatesOf, type Hero, heroById, heroesOf, heroUidOf } from '../heroes/heroes';
import { troopId, troopsOf } from '../troops/troops';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { strengthsOf } from '../player/strengths';
import { row } from '../core/tables';
import { supportText } from '../troops/troopSupport';
import { TROOP_ATTRIBUTES } from '../troops/troopAttributes';
import { rankOfPlayer } from './military';
import { pictureTotals } from '../heroes/pictures';
import { armyOwner } from '../season/serverRankings';
import { unionBonuses } from '../heroes/heroBonuses';
import { heroRecord, HERO_ATTRIBUTES, STATIONED_ATTRIBUTES } from '../heroes/heroRecords';
import { troopRecord } from '../heroes/troopRecords';
import { lentSkills } from '../heroes/heroSkills';
import { suitRecordsOf } from '../items/equipmentRecords';

// The heroes and troops of other players, with everything that strengthens them.

/**
 * The active bonds of a hero, which strengthen heroes who belong together. Each companion has an entry for each of
 * their bonds.
 */
function activeBonds(player: Player, hero: Hero): Init<Messages['ProtoTactical.HeroInfo']>[] {
  const bondLevels = fatesOf(player);
  // A bond without a level, or with level 0, is inactive and drops out here.
  const activeBondIds = splitList(row('HERO', hero.id)?.heroYuan).filter((bond) => bondLevels[bond]);
  return activeBondIds.flatMap((bond) => {
    const heroIds = splitList(row('HEROYUAN', bond)?.heroStr).map(Number);
    // Companions whom the player doesn't own are skipped. If a bond names heroes 1, 2 and 3, and
    // the player owns 1 and 2, looking at hero 1 gives a single entry, for hero 2.
    const companions = heroIds.flatMap((id) => (id === hero.id ? [] : (heroById(player, id) ?? [])));
    return companions.map(({ id, level, star, uid }) => ({
      // In these entries, `rank` is the id of the bond.
      rank: Number(bond),
      id,
      lv: level,
      star,
      uid,
      yuanStar: bondLevels[bond],
    }));
  });
}

/** Everything that strengthens all heroes and troops of a player. */
const strengths = (other: Player, server: GameServer, extraProps: Record<number, string>) => {
  // Totals of zero are left out, and the rest become text such as "key:value,key:value".
  const book = Object.entries(pictureTotals(other)).filter(([, value]) => value);
  const shown = strengthsOf(other, server);
  // The order matters: `detailedProps` must come after `shown`, whose own `detailedProps` would
  // otherwise replace the merged one. Within it, later entries win, so the numbered ones here
  // override those of a registered part with the same number.
  return {
    ...shown,
    playerLv: attributesOf(other)[LEVEL],
    ...suitRecordsOf(other),
    detailedProps: {
      ...shown.detailedProps,
      2: basicBonuses(other),
      5: book.map((bonus) => bonus.join(':')).join(),
      15: String(rankOfPlayer(other).id),
      ...extraProps,
    },
  };
};

on('ProtoHero_HeroGetOtherPlayerHeroInfoReq', ({ otherPlayerUid, heroUid }, { server }) => {
  const other = armyOwner(server, Number(otherPlayerUid));
  // The uid from the request is converted with the owner's uid before the lookup, because the
  // heroes are stored under the converted one.
  const hero = other && heroesOf(other)[heroUidOf(other.uid, Number(heroUid))];
  need(hero);
  return {
    heroInfo: heroRecord(other, hero),
    propkey: HERO_ATTRIBUTES,
    propskey: STATIONED_ATTRIBUTES,
    heroYuan: activeBonds(other, hero),
    resonanceSkills: lentSkills(other, hero),
    ...strengths(other, server, { 12: unionBonuses(hero).join(',') }),
  };
});

on('ProtoBarracks_BarracksGetOtherPlayerSoldierInfoReq', ({ otherPlayerUid, soldierUid }, { server }) => {
  const other = armyOwner(server, Number(otherPlayerUid));
  const troop = other && troopsOf(other)[troopId(other, Number(soldierUid))];
  need(troop);
  // All the props of a troop's support share the same rows, so each prop is sent with these rows
  // in front of it.
  const [rows, props] = supportText(troop);
  return {
    soldierInfo: troopRecord(other, troop),
    propkey: TROOP_ATTRIBUTES,
    ...strengths(other, server, { 16: props.map((prop) => `${rows}:${prop}`).join(',') }),
  };
});
