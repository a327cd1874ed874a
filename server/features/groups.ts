/*
 * Keeps each player's named groups of heroes: forming, changing, dismissing, their state for the
 * field map and the phantom cards they are shown as. Groups lie in the player's 'groups' slice,
 * are found through groupOf, and leave the server in the form that record builds. The last handler
 * stands apart: it describes the heroes of any player's march and reads no group.
 */
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { BattleType } from '../../src/core/BattleType';
import { cleanName } from '../../src/core/cleanName';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Context } from '../Context';
import { isOpen } from '../functions';
import { on } from '../handlers';
import { heroes, heroPower, quality, troopUid } from '../heroes';
import { kindOf, phantomCards, TROOP_SKIN } from '../phantoms';
import type { Player } from '../Player';
import { need } from '../Refusal';
import { saveTeam } from '../teams';

/** A team of heroes that is sent as one. */
interface Group {
  uid: number;
  name: string;
  /** Uids by place. */
  heroes: string;
  second: HeroCityWarState;
  created: number;
  changed: number;
  /** Phantom cards that its hero and its troop are shown as; 0 for none. */
  figures: [hero: number, troop: number];
}

type WireGroup = Init<Reply<'ProtoGroups_GroupsAddGroupReq'>['playerGroups']>;

const LONGEST_NAME = 14;
const NOT_OPEN = 109017;
const ON_DUTY = 109070;
const WHOLE = '10000';

function groupsOf(player: Player): { made: number; all: Record<string, Group> } {
  return player.slice('groups', () => ({ made: 0, all: {} }));
}

/**
 * Looks only among this player's own groups, so a uid of someone else's group is refused like an
 * unknown one.
 */
function groupOf(player: Player, uid: number): Group {
  const group = groupsOf(player).all[uid];
  need(group);
  return group;
}

function record(group: Group): WireGroup {
  return {
    uid: group.uid,
    name: group.name,
    heroStr: group.heroes,
    secstate: group.second,
    createts: group.created,
    changeTime: group.changed,
    hpRateStr: WHOLE,
    showPhantomBodyInfo: group.figures.join(','),
  };
}

function everyGroup({ player }: Context) {
  return {
    playerGroups: Object.fromEntries(Object.values(groupsOf(player).all).map((group) => [group.uid, record(group)])),
  };
}

/**
 * Empty places are written as 0 and dropped here: '12,0,7' gives '12' and '7'.
 */
const uidsOf = (team: string) => team.split(',').filter((uid) => Number(uid) > 0);

on('ProtoGroups_GroupsGetAllGroupsReq', (_request, context) => everyGroup(context));
on('ProtoGroups_GroupsUpdateGroupsReq', (_request, context) => everyGroup(context));

/** Forms a group, or gives one that exists another name and other heroes. A hero belongs to one group only. */
on('ProtoGroups_GroupsAddGroupReq', ({ groupUid, name, heroStr }, context) => {
  const { player, now } = context;
  need(isOpen(player, FunctionManageIdx.TROOPS_GROUPS), NOT_OPEN);
  const groups = groupsOf(player);
  // A uid of 0 asks for a new group; any other must belong to a group that exists.
  const known = groupUid ? groupOf(player, groupUid) : null;
  // A name with nothing left after cleaning falls back to the group's present one, so only a new
  // group is refused for lacking a name.
  const called = cleanName(name).slice(0, LONGEST_NAME) || known?.name;
  need(called);
  const team = saveTeam(context, BattleType.COMBAT_TYPE_GROUPS, heroStr);
  // The group being changed is left out, or its own heroes would count as taken and it could never
  // keep any of them.
  const taken = new Set(
    Object.values(groups.all)
      .filter((group) => group !== known)
      .flatMap((group) => uidsOf(group.heroes)),
  );
  need(!uidsOf(team).some((uid) => taken.has(uid)), ON_DUTY);
  // The counter only rises, so the uid of a dismissed group is not handed out again.
  const group: Group = known ?? {
    uid: ++groups.made,
    name: '',
    heroes: '',
    second: HeroCityWarState.NORMAL,
    created: Math.floor(now),
    changed: 0,
    figures: [0, 0],
  };
  // A known group is changed in place and keeps its uid, state, creation time and figures.
  groups.all[group.uid] = Object.assign(group, { name: called, heroes: team, changed: Math.floor(now) });
  return { playerGroups: record(group) };
});

on('ProtoGroups_GroupsDismissGroupsReq', ({ uids }, { player }) => {
  need(uids.length);
  // All uids are checked before the first is deleted, so one unknown uid refuses the whole request
  // and leaves every group standing.
  for (const uid of uids) groupOf(player, uid);
  for (const uid of uids) delete groupsOf(player).all[uid];
  return { uids };
});

/** The player says that a group sets out for the field map, or that it does not. */
on('ProtoGroups_GroupsResetGroupsStatusReq', ({ groupUid, secstate }, context) => {
  const group = groupOf(context.player, groupUid);
  need(secstate === HeroCityWarState.NORMAL || secstate === HeroCityWarState.RMAP);
  group.second = secstate;
  // Sent as a map by uid, the same shape as everyGroup returns, though it holds just this one
  // group.
  context.push('ProtoGroups_GroupsUpdateGroupsReq', { playerGroups: { [group.uid]: record(group) } });
});

on('ProtoGroups_GroupsUpdateShowPhantomBodyReq', ({ uid, heroShowPhathomId, armyShowPhathomId }, { player }) => {
  const group = groupOf(player, uid);
  const figures: Group['figures'] = [Number(heroShowPhathomId), Number(armyShowPhathomId)];
  const cards = figures.map((card) => phantomCards(player)[card]);
  // Each place takes 0 or a card that the player holds. The second place accepts only a troop skin
  // and the first only a card that is none, so the same two cards in swapped order are refused.
  need(figures.every((card, i) => !card || (cards[i] && (kindOf(cards[i]) === TROOP_SKIN) === (i === 1))));
  group.figures = figures;
  return { playerGroups: record(group) };
});

/** The heroes of a march, whoever sent it. */
on('ProtoGroups_GroupsGetHeroInfoReq', ({ playerUid, heroUidStr }, { server }) => {
  const owner = server.playerByUid(Number(playerUid));
  need(owner);
  // Uids that the owner does not have are left out rather than refused, so the reply may list
  // fewer heroes than were asked for.
  const team = uidsOf(heroUidStr).flatMap((uid) => heroes(owner)[uid] ?? []);
  return {
    heroInfos: team.map((hero) => ({
      heroId: hero.id,
      rank: hero.rank,
      star: hero.star,
      lv: hero.level,
      quality: quality(hero),
      heroUid: hero.uid,
      armyUid: hero.troop && troopUid(owner, hero.troop),
      armyId: hero.troop,
    })),
    groupPower: team.reduce((sum, hero) => sum + heroPower(hero, owner), 0),
  };
});
