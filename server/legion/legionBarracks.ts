/*
 * Keeps a list of waiting troop groups for each legion and shows it to the members. An entry holds
 * only uids, so heroes, troops and power are read from the owner's present data whenever the list
 * is built. A waiting group is recorded twice, by its own state `CAMP` and by its entry in the
 * list, and the two must change together. The request that assembles an army sets both; sending a
 * group home calls `arriveHome`, and the entry is removed in the `leave` handler for `CAMP`.
 */
import { HeroState } from '../../src/citywar/HeroState';
import { BattleType } from '../../src/core/BattleType';
import { Text } from '../../src/core/texts';
import { attributesOf, LEVEL } from '../player/attributes';
import { portraitOf } from '../player/frames';
import type { GameServer } from '../core/GameServer';
import { arriveHome, needFreeGroup, type Group, groupsOf, membersOf, onGroupState, sendGroup } from '../troops/groups';
import { on } from '../core/handlers';
import { heroesOf, qualityOf } from '../heroes/heroes';
import { troopsOf } from '../troops/troops';
import { hasRight, type Legion, legionOf, levelRow, needLegion, ofLegion } from './legions';
import { onMembers } from './membership';
import { sendToLegion } from './legionMessages';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { feedTeam } from '../heroes/teams';
import { powerOf } from '../heroes/heroPower';

// The barracks, where troop groups of members wait for the legion's wars.

interface Army {
  /**
   * Counted up for each legion on its own, so it identifies an army only together with the legion.
   */
  uid: number;
  player: number;
  group: number;
}

/** Troop groups that wait for the legion's wars, in the order of their arrival. */
export const barracksOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'barracks', () => ({ next: 1, armies: [] as Army[] }));

/** A group in the barracks, with its owner, its heroes and their troops, for the list that members see. */
function armyRecord(server: GameServer, { uid, player: playerUid, group: groupUid }: Army) {
  // The group must still exist, since its heroes are read without a check. Heroes that the owner
  // no longer has are left out of `team`, and so do not count for the power either.
  const player = existingPlayer(server, playerUid);
  const { name } = profileOf(player);
  const team = membersOf(groupsOf(player).all[groupUid].heroes).flatMap((hero) => heroesOf(player)[hero] ?? []);
  return {
    armyUid: uid,
    playerUid,
    playerName: name,
    titleStr: portraitOf(player, server.now),
    playerLv: attributesOf(player)[LEVEL],
    maxPower: powerOf(player, team),
    groupUid,
    infos: team.map((hero) => {
      // A hero whose troop the player does not have is still listed, with troop level and star 0.
      const troop = troopsOf(player)[hero.troop];
      return {
        heroDefId: hero.id,
        heroLv: hero.level,
        heroStar: hero.star,
        heroRank: hero.rank,
        heroQuality: qualityOf(hero),
        armyDefId: hero.troop,
        armyLv: troop?.level ?? 0,
        armyStar: troop?.star ?? 0,
      };
    }),
  };
}

const barracksList = (server: GameServer, legion: Legion) => ({
  infos: barracksOf(server, legion).armies.map((army) => armyRecord(server, army)),
});

function sendBarracks(server: GameServer, legion: Legion): void {
  // Built once, because the list is the same for every member.
  const body = barracksList(server, legion);
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionGetBarracksArmyReq', body));
}

on('ProtoFaction_FactionGetBarracksArmyReq', (_request, context) => barracksList(context.server, needLegion(context)));

/** Sends one of the player's groups to the barracks. */
on('ProtoFaction_FactionAssembleArmyReq', ({ groupUid }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const group = needFreeGroup(player, groupUid);
  const barracks = barracksOf(server, legion);
  // With a `max` of 5, a fifth group is accepted (4 < 5) and a sixth is refused. This and the
  // check for heroes come before the team is fed and a uid is used up, so that a refusal here
  // costs nothing.
  need(barracks.armies.length < levelRow(legion).max, Text.BARRACKS_FULL);
  need(membersOf(group.heroes).length);
  feedTeam(context, BattleType.COMBAT_TYPE_GCZ, group.heroes);
  const army = { uid: barracks.next++, player: player.uid, group: group.uid };
  sendGroup(server, player, group, { state: HeroState.CAMP, army: army.uid });
  barracks.armies.push(army);
  sendBarracks(server, legion);
});

/**
 * Compares both uids, because groups are kept by player and a group's uid is looked up among its
 * owner's groups.
 */
const isArmyOf = (player: Player, group: Group) => (army: Army) =>
  army.player === player.uid && army.group === group.uid;

onGroupState(HeroState.CAMP, {
  leave(group, player, server) {
    const legion = legionOf({ server, player });
    if (!legion) return;
    const barracks = barracksOf(server, legion);
    const isLeaving = isArmyOf(player, group);
    barracks.armies = barracks.armies.filter((army) => !isLeaving(army));
    sendBarracks(server, legion);
  },
  // A group is busy as long as the list of its owner's present legion has an entry for it; without
  // a legion it is not.
  isBusy(group, player, server) {
    const legion = legionOf({ server, player });
    return !!legion && barracksOf(server, legion).armies.some(isArmyOf(player, group));
  },
});

/** Sends a group home. Its owner may do that, and officers. */
on('ProtoFaction_FactionBarracksDeleteReq', ({ armyUid }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  // Searched only in the legion of the player who asks, so an officer's right does not reach
  // armies of other legions.
  const army = barracksOf(server, legion).armies.find(({ uid }) => uid === armyUid);
  need(army && (army.player === player.uid || hasRight(legion, player, 'team')));
  // The owner can be another player than the one who asks, so the group is taken from the owner's
  // groups.
  const owner = existingPlayer(server, army.player);
  arriveHome(server, owner, groupsOf(owner).all[army.group]);
  return { armyUid };
});

// The groups of a member who leaves the legion return home.
onMembers({
  left(server, _legion, player) {
    for (const group of Object.values(groupsOf(player).all))
      if (group.state === HeroState.CAMP) arriveHome(server, player, group);
  },
});

/** All heroes are allowed in the barracks. */
on('ProtoFaction_FactionGetBarracksLimitHeroReq', () => ({}));
