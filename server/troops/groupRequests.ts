import { AutoState } from '../../src/citywar/AutoState';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { mayFormGroup } from '../../src/citywar/rules';
import { BattleType } from '../../src/core/BattleType';
import { cleanName } from '../../src/core/cleanName';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { storeRecord, storeOf } from '../cities/autoRewards';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import {
  callHome,
  callIdleGroups,
  changeGroup,
  needFreeGroup,
  groupOf,
  groupsOf,
  isInBattle,
  membersOf,
  newGroup,
  BUSY_TEXT,
  groupRecord,
} from './groups';
import { afterEachReply, on } from '../core/handlers';
import { heroesOf, heroUidOf, qualityOf } from '../heroes/heroes';
import { troopUid } from './troops';
import { kindOf, phantomCards } from '../heroes/phantoms';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { saveTeam } from '../heroes/teams';
import { armyOwner } from '../season/serverRankings';
import { powerOf } from '../heroes/heroPower';
import { SkinKind } from '../../src/core/SkinKind';

// Requests of players about their troop groups: forming and dismissing them, and how they look on maps. `warRequests`
// has those about groups in city wars.

/** All troop groups of the player. Those that have nothing more to do are called home first. */
function allGroups(context: Context) {
  callIdleGroups(context);
  const groups = Object.values(groupsOf(context.player).all);
  return { playerGroups: Object.fromEntries(groups.map((group) => [group.uid, groupRecord(group)])) };
}

const journal = (player: Player, state: AutoState) => storeOf(player, state).journal;

afterEachReply(callIdleGroups);

on('ProtoGroups_GroupsGetAllGroupsReq', (_request, context) => ({
  ...allGroups(context),
  ...storeRecord(context.server, context.player),
  autoGroupCityLog: journal(context.player, AutoState.CITY),
  autoGroupQHLog: journal(context.player, AutoState.RMAP),
}));
on('ProtoGroups_GroupsUpdateGroupsReq', (_request, context) => allGroups(context));

const LONGEST_NAME = 14;

/** Forms a group, or renames an existing one and changes its heroes. A hero belongs to one group only. */
on('ProtoGroups_GroupsAddGroupReq', ({ groupUid, name, heroStr }, context) => {
  const { player, now } = context;
  need(isOpen(player, FunctionManageIdx.TROOPS_GROUPS), Text.STILL_CLOSED);
  const groups = groupsOf(player);
  const existing = groupUid ? needFreeGroup(player, groupUid) : null;
  const mayFormNew = mayFormGroup(Object.keys(groups.all).length, Object.keys(heroesOf(player)).length);
  need(existing || mayFormNew, Text.TOO_FEW_HEROES);
  const newName = [...cleanName(name)].slice(0, LONGEST_NAME).join('') || existing?.name;
  need(newName);
  const team = saveTeam(context, BattleType.COMBAT_TYPE_GROUPS, heroStr);
  const heroesInOtherGroups = new Set(
    Object.values(groups.all)
      .filter((group) => group !== existing)
      .flatMap((group) => membersOf(group.heroes)),
  );
  need(!membersOf(team).some((uid) => heroesInOtherGroups.has(uid)), BUSY_TEXT);
  const group = existing ?? newGroup(player, Math.floor(now));
  groups.all[group.uid] = Object.assign(group, { name: newName, heroes: team, changed: Math.floor(now) });
  return { playerGroups: groupRecord(group) };
});

/** Dismisses groups. Those in a city war leave it. */
on('ProtoGroups_GroupsDismissGroupsReq', ({ uids }, { server, player }) => {
  need(uids.length);
  const groups = uids.map((uid) => groupOf(player, uid));
  // A group on the march may carry loot, which it must bring home first.
  need(!groups.some(({ state }) => state === HeroState.RMAP), BUSY_TEXT);
  need(!groups.some(isInBattle), Text.TEAM_FIGHTS);
  for (const group of groups) callHome(server, player, group);
  for (const uid of uids) delete groupsOf(player).all[uid];
  return { uids };
});

/**
 * The client reports that a group is about to march on the field map (`RMAP`), or no longer is (`NORMAL`). A group that
 * is already marching turns back.
 */
on('ProtoGroups_GroupsResetGroupsStatusReq', ({ groupUid, secstate }, { server, player }) => {
  const group = groupOf(player, groupUid);
  // The player may select a group that is already on the field map.
  if (group.state === HeroState.RMAP && secstate === HeroCityWarState.RMAP) return;
  if (group.state !== HeroState.NORMAL && secstate === HeroCityWarState.NORMAL) {
    need(group.state === HeroState.RMAP, BUSY_TEXT);
    callHome(server, player, group);
    return;
  }
  need(group.state === HeroState.NORMAL, BUSY_TEXT);
  need(secstate === HeroCityWarState.NORMAL || secstate === HeroCityWarState.RMAP);
  changeGroup(server, player, group, { second: secstate });
});

/** Chooses the phantom cards that change how a group's hero and troop look on maps; 0 for none. */
on('ProtoGroups_GroupsUpdateShowPhantomBodyReq', ({ uid, heroShowPhathomId, armyShowPhathomId }, { player }) => {
  const group = groupOf(player, uid);
  const [heroCard, troopCard] = [Number(heroShowPhathomId), Number(armyShowPhathomId)];
  const cards = phantomCards(player);
  const isForTroops = (card: number) => kindOf(cards[card]) === SkinKind.TROOP;
  need(!heroCard || (cards[heroCard] && !isForTroops(heroCard)));
  need(!troopCard || (cards[troopCard] && isForTroops(troopCard)));
  group.figures = [heroCard, troopCard];
  return { playerGroups: groupRecord(group) };
});

/** Returns the heroes of a march of any player. */
on('ProtoGroups_GroupsGetHeroInfoReq', ({ playerUid, heroUidStr }, { server }) => {
  const owner = armyOwner(server, Number(playerUid));
  need(owner);
  // Heroes of other servers are copies of the owner's heroes, with uids of their own.
  const team = membersOf(heroUidStr).flatMap((uid) => heroesOf(owner)[heroUidOf(owner.uid, Number(uid))] ?? []);
  return {
    heroInfos: team.map((hero) => ({
      heroId: hero.id,
      rank: hero.rank,
      star: hero.star,
      lv: hero.level,
      quality: qualityOf(hero),
      heroUid: heroUidOf(Number(playerUid), hero.uid),
      armyUid: hero.troop && troopUid(owner, hero.troop),
      armyId: hero.troop,
    })),
    groupPower: powerOf(owner, team),
  };
});
