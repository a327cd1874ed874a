import { splitList } from '../../src/core/splitList';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { heroInfosOf, legionMark } from '../battle/contestants';
import { attributesOf, LEVEL, PROSPERITY } from '../player/attributes';
import { basicBonuses } from '../player/bonuses';
import { shownVip } from '../player/preferences';
import { suitRecordsOf } from '../items/equipment';
import { framesOf, portraitOf, OWNED } from '../player/frames';
import { on } from '../core/handlers';
import { fatesOf, type Hero, heroById, heroesOf, heroUidOf, troopId, troopsOf } from '../heroes/heroes';
import { OWN_REALM } from '../field/realms';
import { legionOf } from '../legion/legions';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { POWER_RANKING } from '../core/Standings';
import { strengthsOf } from '../player/strengths';
import { row } from '../core/tables';
import { artifactsOf, beastsOf, drumOf } from '../temple/temple';
import { supportText, TROOP_ATTRIBUTES } from '../troops/troops';
import { rankOfPlayer } from './military';
import { pictureTotals } from '../heroes/pictures';
import { armyOwner, strangerBy } from '../season/serverRankings';
import { powerRank } from '../social/rankings';
import { reputationOf } from './reputation';
import { commonProps, unionProps } from '../heroes/heroAttributes';
import { teamPower, heroesByPower } from '../heroes/heroPower';
import { heroRecord, troopRecord, HERO_ATTRIBUTES, STATIONED_ATTRIBUTES } from '../heroes/heroRecords';
import { lentSkills } from '../heroes/heroSkills';

// What a player can see of others: their profile, heroes and troops, and who has a certain hero

const MAX_SHOWN = 5;
const MAX_PLAYERS = 10;
/** Number of the strongest players among whom a hero is searched for. */
const PLAYERS_SEARCHED = 100;

on('ProtoPlayer_PlayerOtherPlayerInfoReq', ({ uid }, context) => {
  const other = armyOwner(context.server, Number(uid));
  need(other);
  const stranger = other.uid === Number(uid) ? null : strangerBy(Number(uid));
  const { name, icon } = stranger ?? profileOf(other);
  const attributes = attributesOf(other);
  const best = heroesByPower(other);
  const common = commonProps(other);
  const legion = stranger ? null : legionOf({ server: context.server, player: other });

  return {
    name,
    icon,
    power: Math.floor(teamPower(other, best) * (stranger?.share ?? 1)),
    lv: attributes[LEVEL],
    vipLv: shownVip(other),
    ...(!stranger && { rank: powerRank(context, other) }),
    ...(legion && {
      factionId: legion.uid,
      factionName: legion.name,
      factionJob: legion.members[other.uid].job,
      factionFame: legion.fame,
      factionContribution: legion.members[other.uid].contribution,
    }),
    fight: stranger || other === context.player ? 0 : 1,
    serverId: stranger?.realm ?? OWN_REALM,
    loginAdd: profileOf(other).place,
    mostHeros: best.slice(0, MAX_SHOWN).map(({ hero }) => heroRecord(other, hero, common)),
    mostSoldiers: Object.values(troopsOf(other))
      .map((troop) => troopRecord(other, troop))
      .sort((a, b) => Number(b.power) - Number(a.power))
      .slice(0, MAX_SHOWN),
  };
});

on('ProtoPlayer_PlayerComparePlayerReq', ({ otherPlayerUid }, { server, player, now }) => {
  const other = server.playerByUid(Number(otherPlayerUid));
  need(other && other !== player);
  const describe = (person: Player): Init<Messages['ProtoPlayer.PlayerCompareInfo']> => {
    const { held } = framesOf(person, now);
    const { active, step } = beastsOf(person);
    return {
      playerUid: person.uid,
      name: profileOf(person).name,
      icon: portraitOf(person, now),
      power: teamPower(person),
      lv: attributesOf(person)[LEVEL],
      factionLv: legionOf({ server, player: person })?.level ?? 0,
      heroMaxNum: Object.keys(heroesOf(person)).length,
      armyMaxNum: Object.keys(troopsOf(person)).length,
      titleNum: Object.values(held).filter(({ state }) => state === OWNED).length,
      prestigeLv: reputationOf(person).level,
      weaponLv: artifactsOf(person).level,
      horseLv: step,
      horseNum: active.length,
      zhanguLv: drumOf(person).level,
      prosperityLv: attributesOf(person)[PROSPERITY] ?? 0,
    };
  };
  return { playerInfos: [describe(player), describe(other)] };
});

/**
 * The active bonds of a hero, which strengthen heroes who belong together. Each companion has an entry for each of
 * their bonds.
 */
function activeBonds(player: Player, hero: Hero): Init<Messages['ProtoTactical.HeroInfo']>[] {
  const bondLevels = fatesOf(player);
  const activeBondIds = splitList(row('HERO', hero.id)?.heroYuan).filter((bond) => bondLevels[bond]);
  return activeBondIds.flatMap((bond) => {
    const heroIds = splitList(row('HEROYUAN', bond)?.heroStr).map(Number);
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
  const book = Object.entries(pictureTotals(other)).filter(([, value]) => value);
  const shown = strengthsOf(other, server);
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
  const hero = other && heroesOf(other)[heroUidOf(other.uid, Number(heroUid))];
  need(hero);
  return {
    heroInfo: heroRecord(other, hero),
    propkey: HERO_ATTRIBUTES,
    propskey: STATIONED_ATTRIBUTES,
    heroYuan: activeBonds(other, hero),
    resonanceSkills: lentSkills(other, hero),
    ...strengths(other, server, { 12: unionProps(hero).join(',') }),
  };
});

on('ProtoBarracks_BarracksGetOtherPlayerSoldierInfoReq', ({ otherPlayerUid, soldierUid }, { server }) => {
  const other = armyOwner(server, Number(otherPlayerUid));
  const troop = other && troopsOf(other)[troopId(other, Number(soldierUid))];
  need(troop);
  const [rows, props] = supportText(troop);
  return {
    soldierInfo: troopRecord(other, troop),
    propkey: TROOP_ATTRIBUTES,
    ...strengths(other, server, { 16: props.map((prop) => `${rows}:${prop}`).join(',') }),
  };
});

/** Result of `playersWith` for all heroes, and when it was computed, in server seconds. */
const playersByHero = new WeakMap<GameServer, { time: number; uids: Map<number, number[]> }>();
const SECONDS_KEPT = 300;

/**
 * Uids of the strongest players who have this hero in their best team. Finding them takes long, so it is done for all
 * heroes together and kept for five minutes.
 */
function playersWith(server: GameServer, heroId: number): number[] {
  const kept = playersByHero.get(server);
  if (kept && Math.abs(server.now - kept.time) <= SECONDS_KEPT) return kept.uids.get(heroId) ?? [];
  const uids = new Map<number, number[]>();
  for (const { uid } of server.standings.top(POWER_RANKING, PLAYERS_SEARCHED)) {
    const bestTeam = heroesByPower(server.playerByUid(uid)!).slice(0, MAX_SHOWN);
    for (const { hero } of bestTeam) uids.set(hero.id, [...(uids.get(hero.id) ?? []), uid]);
  }
  playersByHero.set(server, { time: server.now, uids });
  return uids.get(heroId) ?? [];
}

/** The strongest players who have this hero in their best team, with those teams. */
on('ProtoCampaign_CampaignGetArenaHeroReq', ({ defId }, { server, now }) => {
  const userList = [];
  for (const uid of playersWith(server, defId)) {
    const other = server.playerByUid(uid)!;
    const best = heroesByPower(other).slice(0, MAX_SHOWN);
    if (!best.some(({ hero }) => hero.id === defId)) continue;
    userList.push({
      playerUid: uid,
      name: profileOf(other).name,
      level: attributesOf(other)[LEVEL],
      power: teamPower(other, best),
      headFrame: portraitOf(other, now),
      ...legionMark(server, other),
      heroInfo: heroInfosOf(best.map(({ hero }) => hero)),
    });
    if (userList.length === MAX_PLAYERS) break;
  }
  return { userList };
});
