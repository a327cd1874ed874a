import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { CityState, Side, WarType } from '../../src/worldmap/cityRules';
import type { Connection } from '../core/Connection';
import type { GameServer } from '../core/GameServer';
import { membershipOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { multiplyRewards } from '../player/rewards';
import { specialtyOf } from './specialties';
import { row } from '../core/tables';
import { type CityTroop, type City, cityRow, isNormal } from './cities';

// Records of cities for clients. Some fields depend on the player who receives them.

/** The time until which the legion, or this player of it, may not attack the city; 0 if the attack is allowed. */
function protectedUntil(city: City, now: number, legion: number, player = 0): number {
  const { state, until: endOfState, turnedAway = {}, feints = {} } = city;
  const isProtectedFromAll = state === CityState.PROTECTED;
  if (isProtectedFromAll) return endOfState;
  const endOfBan = Math.max(turnedAway[legion] ?? 0, feints[player] ?? 0);
  return state === CityState.PEACE && endOfBan > now ? endOfBan : 0;
}

export const isProtectedFrom = (server: GameServer, city: City, legion: number, player?: number): boolean =>
  protectedUntil(city, server.now, legion, player) > 0;

/** A city as the client of `player` shows it. Protection, calls and troops depend on the player and his legion. */
export function cityRecord(server: GameServer, player: Player, city: City): Init<Messages['ProtoFaction.CityInfo']> {
  const { legion } = membershipOf(player);
  return {
    cityId: city.id,
    ...stateRecord(server, player, city),
    factionId: city.owner,
    // Whether the player's legion has called its members to the city.
    fire: Number(city.called.includes(legion)),
    armyNum: city.troops.filter((troop) => troopLegion(server, troop) === legion).length,
    ...attackerRecord(city),
    ...(city.army && npcArmyRecord(server, city.army)),
    myType: sideOfPlayer(city, player),
    defNum: city.garrison,
    cityLevel: city.level,
    ...(isNormal(city.id) && specialtyOf(city.id, server.now)),
    ...stockRecord(city),
    crusadeTimeStr: Object.keys(city.crusades).length ? JSON.stringify(city.crusades) : '',
    ...liberationRecord(city),
  };
}

/** Whether the city is at peace, protected from this player or at war, and until when, as part of the city's record. */
function stateRecord({ now }: GameServer, player: Player, city: City) {
  const { state, until, pause, army } = city;
  // Every player may help against an NPC army, so its arrival is shown instead of the protection.
  const protectionEnd = army ? 0 : protectedUntil(city, now, membershipOf(player).legion, player.uid);
  if (protectionEnd) return { cityStatus: CityState.PROTECTED, endTime: protectionEnd };
  // Clients show a paused war like a declared one, with the time when it resumes.
  if (pause) return { cityStatus: CityState.DECLARED, endTime: pause.until };
  return { cityStatus: state, endTime: until };
}

/** The legion that attacks the city or has declared war on it, as part of the city's record. */
function attackerRecord({ state, attacker }: City) {
  const isLegionWar = state >= CityState.DECLARED && attacker > 0;
  return isLegionWar ? { warType: WarType.LEGION, atkName: String(attacker) } : { warType: WarType.NONE, atkName: '' };
}

/** The city's stock at `giveUpTime`, from which clients compute the present one. Full until something is taken. */
function stockRecord({ id, givenUp, stock }: City) {
  const share = givenUp ? (stock ?? 0) / 100 : 1;
  return { giveUpTime: givenUp, resourceNums: multiplyRewards(cityRow(id).maxRes, share) };
}

/** An NPC army that attacks a city or is on its way there, as part of the city's record. */
function npcArmyRecord({ now }: GameServer, army: NonNullable<City['army']>) {
  const npc = row('CITYATKNPC', army.id);
  return (
    npc && {
      warType: WarType.NPC,
      atkName: npc.name,
      atkIcon: npc.heroId,
      atkNpcId: npc.id,
      // When the army arrives; 0 once it is there.
      atkRemain: army.at > now ? army.at : 0,
    }
  );
}

/** Who lost the city to the NPC legion and who freed it, as part of the city's record. Missing if neither happened. */
function liberationRecord({ freed, lost: formerOwner }: City) {
  if (!freed && formerOwner === undefined) return undefined;
  return {
    cityReset: {
      lastFactionUid: formerOwner ?? 0,
      ...(freed && {
        killFactionUid: freed.legion,
        killPlayerUid: BigInt(freed.player),
        killName: freed.name ?? '',
        icon: freed.head ?? '',
        rewardUids: freed.rewarded.map(BigInt),
      }),
    },
  };
}

const sideOfPlayer = ({ troops }: City, { uid }: Player): Side =>
  troops.find(({ player }) => player === uid)?.side ?? Side.NONE;

const troopLegion = (server: GameServer, { player }: CityTroop) => {
  const owner = server.playerByUid(player);
  return owner ? membershipOf(owner).legion : 0;
};

/** Sends the city to all players. Players for whom the record is the same share one message. */
export function sendCity(server: GameServer, city: City): void {
  const connectionsByView = new Map<string, Connection[]>();
  for (const connection of server.everyone) {
    const { player } = connection;
    if (!player) continue;
    // Everything about a player on which `cityRecord` depends: his legion, his side, and until when he may not attack.
    const view = `${membershipOf(player).legion} ${sideOfPlayer(city, player)} ${city.feints?.[player.uid] ?? 0}`;
    const connections = connectionsByView.get(view) ?? [];
    connections.push(connection);
    connectionsByView.set(view, connections);
  }
  for (const connections of connectionsByView.values())
    server.pushTo(connections, 'ProtoFaction_FactionUpdateCityInfoReq', {
      info: cityRecord(server, connections[0].player!, city),
    });
}
