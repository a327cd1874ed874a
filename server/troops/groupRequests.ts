import { AutoState } from '../../src/citywar/AutoState';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { mayFormGroup, revivalCost } from '../../src/citywar/rules';
import { BattleType } from '../../src/core/BattleType';
import { cleanName } from '../../src/core/cleanName';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { attributesOf, VIP_LEVEL } from '../player/attributes';
import { endRun, storeOf, storeRecord } from '../cities/autoRuns';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import {
  callHome,
  callIdle,
  change,
  arriveHome,
  freeGroup,
  type Group,
  groupOf,
  groupsOf,
  isInBattle,
  membersOf,
  newGroup,
  ON_DUTY,
  groupRecord,
} from './groups';
import { isRecent } from '../core/freshChange';
import { afterEachAnswer, on } from '../core/handlers';
import { heroesOf, heroUidOf, powerOf, qualityOf, troopUid } from '../heroes/heroes';
import { kindOf, phantomCards, TROOP_SKIN } from '../heroes/phantoms';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { numberSetting, row, setting } from '../core/tables';
import { saveTeam } from '../heroes/teams';
import { armyOwner } from '../season/rivalry';

const LONGEST_NAME = 14;
const ALLOWED = 1;

function everyGroup(context: Context) {
  const { player } = context;
  callIdle(context);
  return {
    playerGroups: Object.fromEntries(
      Object.values(groupsOf(player).all).map((group) => [group.uid, groupRecord(group)]),
    ),
  };
}

const journal = (player: Player, state: AutoState) => storeOf(player, state).journal;

afterEachAnswer(callIdle);

on('ProtoGroups_GroupsGetAllGroupsReq', (_request, context) => ({
  ...everyGroup(context),
  ...storeRecord(context.server, context.player),
  autoGroupCityLog: journal(context.player, AutoState.CITY),
  autoGroupQHLog: journal(context.player, AutoState.RMAP),
}));
on('ProtoGroups_GroupsUpdateGroupsReq', (_request, context) => everyGroup(context));

/** Forms a group, or gives one that exists another name and other heroes. A hero belongs to one group only. */
on('ProtoGroups_GroupsAddGroupReq', ({ groupUid, name, heroStr }, context) => {
  const { player, now } = context;
  need(isOpen(player, FunctionManageIdx.TROOPS_GROUPS), Text.STILL_CLOSED);
  const groups = groupsOf(player);
  const known = groupUid ? freeGroup(player, groupUid) : null;
  const isPossible = mayFormGroup(Object.keys(groups.all).length, Object.keys(heroesOf(player)).length);
  need(known || isPossible, Text.TOO_FEW_HEROES);
  const called = [...cleanName(name)].slice(0, LONGEST_NAME).join('') || known?.name;
  need(called);
  const team = saveTeam(context, BattleType.COMBAT_TYPE_GROUPS, heroStr);
  const taken = new Set(
    Object.values(groups.all)
      .filter((group) => group !== known)
      .flatMap((group) => membersOf(group.heroes)),
  );
  need(!membersOf(team).some((uid) => taken.has(uid)), ON_DUTY);
  const group = known ?? newGroup(player, Math.floor(now));
  groups.all[group.uid] = Object.assign(group, { name: called, heroes: team, changed: Math.floor(now) });
  return { playerGroups: groupRecord(group) };
});

on('ProtoGroups_GroupsDismissGroupsReq', ({ uids }, { server, player }) => {
  need(uids.length);
  const groups = uids.map((uid) => groupOf(player, uid));
  // What a march carries must be brought home first.
  need(!groups.some(({ state }) => state === HeroState.RMAP), ON_DUTY);
  need(!groups.some(isInBattle), Text.TEAM_FIGHTS);
  for (const group of groups) callHome(server, player, group);
  for (const uid of uids) delete groupsOf(player).all[uid];
  return { uids };
});

/** The player says that a group sets out for the field map, or that it does not; one that is there already turns back. */
on('ProtoGroups_GroupsResetGroupsStatusReq', ({ groupUid, secstate }, { server, player }) => {
  const group = groupOf(player, groupUid);
  // He may choose a team that is out there already.
  if (group.state === HeroState.RMAP && secstate === HeroCityWarState.RMAP) return;
  if (group.state !== HeroState.NORMAL && secstate === HeroCityWarState.NORMAL) {
    need(group.state === HeroState.RMAP, ON_DUTY);
    callHome(server, player, group);
    return;
  }
  need(group.state === HeroState.NORMAL, ON_DUTY);
  need(secstate === HeroCityWarState.NORMAL || secstate === HeroCityWarState.RMAP);
  change(server, player, group, { second: secstate });
});

// In city wars

function inWar(player: Player): Group[] {
  return Object.values(groupsOf(player).all).filter((group) => group.state === HeroState.CITY_WAR);
}

/** Says which city it leaves. */
function withdraw({ server, player, now }: Context, isIt: (group: Group) => boolean): number {
  const group = inWar(player).find(isIt);
  need(group);
  const [cityId] = group.place;
  // Enemies have come just now: nobody has asked him yet whether he gives this war up.
  need(!isInBattle(group) || !isRecent(group.fightsSince ?? 0, now), Text.TEAM_FIGHTS);
  endRun(server, player, group);
  arriveHome(server, player, group);
  return cityId;
}

on('ProtoCityWar_CityWarGetPlayerDispatchGroupReq', (_request, { player }) => {
  const groups = inWar(player);
  return {
    cityIds: [...new Set(groups.map(({ place: [city] }) => city))],
    groups: groups.map((group) => ({
      cityId: group.place[0],
      heroStr: membersOf(group.heroes)
        .map((uid) => `${heroesOf(player)[uid].id}_`)
        .join('|'),
      groupUid: group.army,
      isDead: group.second === HeroCityWarState.DEAD,
    })),
  };
});

on('ProtoGroups_GroupsSetBackReq', ({ groupUid }, context) => {
  withdraw(context, ({ uid }) => uid === groupUid);
});

on('ProtoCityWar_CityWarRetreatSingleGroupReq', ({ groupUid }, context) => {
  const cityId = withdraw(context, ({ army }) => army === groupUid);
  const [, , patchType = 0] = inWar(context.player).find(({ place: [city] }) => city === cityId)?.place ?? [];
  return { cityId, patchType, groupUid };
});

/** Beaten groups rise where they fell, each time at a higher price, and as often as the player's VIP level allows. */
on('ProtoCityWar_CityWarReviveHeroReq', ({ cityId, groupUid: armies }, context) => {
  const { server, player } = context;
  const fallen = inWar(player).filter(
    ({ second, place: [city], army }) => second === HeroCityWarState.DEAD && city === cityId && armies.includes(army),
  );
  need(fallen.length && fallen.length === armies.length);
  need(row('FORMATION', BattleType.COMBAT_TYPE_GCZ)?.allowRebirth === ALLOWED);
  const most = row('VIP', attributesOf(player)[VIP_LEVEL])?.rebirthCount ?? 0;
  need(
    fallen.every(({ place: [, revived] }) => revived < most),
    Text.NO_REVIVALS_LEFT,
  );
  const prices = setting(Setting.REVIVAL_PRICES);
  const cost = fallen.reduce(
    (sum, { heroes: team, place: [, revived] }) => sum + revivalCost(prices, revived, membersOf(team).length),
    0,
  );
  pay(context, `${ITEM}:${numberSetting(Setting.REVIVE_ITEM)}:${cost}`);
  for (const group of fallen) {
    const [city, revived, side] = group.place;
    change(server, player, group, { second: HeroCityWarState.NORMAL, wounds: {}, place: [city, revived + 1, side] });
  }
});

on('ProtoGroups_GroupsUpdateShowPhantomBodyReq', ({ uid, heroShowPhathomId, armyShowPhathomId }, { player }) => {
  const group = groupOf(player, uid);
  const figures: Group['figures'] = [Number(heroShowPhathomId), Number(armyShowPhathomId)];
  const cards = figures.map((card) => phantomCards(player)[card]);
  need(figures.every((card, i) => !card || (cards[i] && (kindOf(cards[i]) === TROOP_SKIN) === (i === 1))));
  group.figures = figures;
  return { playerGroups: groupRecord(group) };
});

/** The heroes of a march, whoever sent it. */
on('ProtoGroups_GroupsGetHeroInfoReq', ({ playerUid, heroUidStr }, { server }) => {
  const owner = armyOwner(server, Number(playerUid));
  need(owner);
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
