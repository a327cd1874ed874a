import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { revivalCost } from '../../src/citywar/rules';
import { BattleType } from '../../src/core/BattleType';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { attributesOf, VIP_LEVEL } from '../player/attributes';
import { endRun } from '../cities/autoRuns';
import type { Context } from '../core/Context';
import { changeGroup, arriveHome, type Group, groupsOf, isInBattle, membersOf } from './groups';
import { isRecent } from '../core/freshChange';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { numberSetting, row, setting } from '../core/tables';

// Requests about the player's troop groups in city wars: listing them, withdrawing them, and reviving defeated ones. A
// group's `place` in a war is its city, the number of its revivals there, and its side. Some messages name a group by
// its own uid, and some by that of its army in the war (`army`), although both call it `groupUid`.

const REBIRTH_ALLOWED = 1;

function groupsInWar(player: Player): Group[] {
  return Object.values(groupsOf(player).all).filter((group) => group.state === HeroState.CITY_WAR);
}

/** Calls a group out of its city war, even from a fight, and ends its automatic orders. Returns the city's id. */
function withdraw({ server, player, now }: Context, isWanted: (group: Group) => boolean): number {
  const group = groupsInWar(player).find(isWanted);
  need(group);
  const [cityId] = group.place;
  // The client warns the player what a retreat from a fight costs. If the fight has just begun, he may not have been
  // warned.
  const hasFightJustBegun = isInBattle(group) && isRecent(group.fightsSince ?? 0, now);
  need(!hasFightJustBegun, Text.TEAM_FIGHTS);
  endRun(server, player, group);
  arriveHome(server, player, group);
  return cityId;
}

/** The player's groups in city wars, with their heroes and whether they were defeated. */
on('ProtoCityWar_CityWarGetPlayerDispatchGroupReq', (_request, { player }) => {
  const groups = groupsInWar(player);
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

/** Withdraws a group from a city war. The reply has the side on which the player's other groups in this war fight. */
on('ProtoCityWar_CityWarRetreatSingleGroupReq', ({ groupUid }, context) => {
  const cityId = withdraw(context, ({ army }) => army === groupUid);
  const remainingGroup = groupsInWar(context.player).find(({ place: [city] }) => city === cityId);
  const [, , side = 0] = remainingGroup?.place ?? [];
  return { cityId, patchType: side, groupUid };
});

/**
 * Revives defeated groups in the city where they fell. Each revival of a group costs more; the VIP level limits their
 * number.
 */
on('ProtoCityWar_CityWarReviveHeroReq', ({ cityId, groupUid: armies }, context) => {
  const { server, player } = context;
  const fallen = groupsInWar(player).filter(
    ({ second, place: [city], army }) => second === HeroCityWarState.DEAD && city === cityId && armies.includes(army),
  );
  need(fallen.length && fallen.length === armies.length);
  need(row('FORMATION', BattleType.COMBAT_TYPE_GCZ)?.allowRebirth === REBIRTH_ALLOWED);
  const mostRevivals = row('VIP', attributesOf(player)[VIP_LEVEL])?.rebirthCount ?? 0;
  const canAllRevive = fallen.every(({ place: [, revivals] }) => revivals < mostRevivals);
  need(canAllRevive, Text.NO_REVIVALS_LEFT);

  const prices = setting(Setting.REVIVAL_PRICES);
  const costs = fallen.map(({ heroes: team, place: [, revivals] }) =>
    revivalCost(prices, revivals, membersOf(team).length),
  );
  const cost = costs.reduce((sum, each) => sum + each, 0);
  pay(context, `${ITEM}:${numberSetting(Setting.REVIVE_ITEM)}:${cost}`);

  for (const group of fallen) {
    const [city, revivals, side] = group.place;
    changeGroup(server, player, group, {
      second: HeroCityWarState.NORMAL,
      wounds: {},
      place: [city, revivals + 1, side],
    });
  }
});
