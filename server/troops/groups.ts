import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { type AutoRun, autoRecord } from '../cities/autoOrders';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';

// Troop groups: teams of heroes that a player sends out, for example to a city war or on the field map. A group is at
// home or in the state of the feature that has sent it out, which registers its rules with `onGroupState`. `sendGroup`
// sends a group out, `callHome` brings it back: at once, or by a return march that ends with `arriveHome`.

/** A team of heroes that is sent out together. */
export interface Group {
  uid: number;
  name: string;
  /** Uids of the heroes, separated by commas, in the order of their places. */
  heroes: string;
  created: number;
  changed: number;
  /** Ids of the phantom cards that change how the group's hero and troop look; 0 for none. */
  figures: [hero: number, troop: number];
  /** Where the group is, such as at home or in a city war. */
  state: HeroState;
  /** The detail of `state`, such as whether enemies are present in the city war. */
  second: HeroCityWarState;
  /** Parameters of `state`. In a city war: id of the city, number of revivals there, side (1 attacks, 2 defends). */
  place: number[];
  /** The group's number in the war or march, by which other players know it. */
  army: number;
  /** When the group's last fight in a city war began, in server seconds. */
  fightsSince?: number;
  /** Whether the group returns home after the city war, because its automatic orders were cancelled during a fight. */
  goesHome?: boolean;
  /** Health of wounded heroes by uid, in hundredths of a percent. */
  wounds: Record<string, number>;
  /** The group's automatic orders; missing or null if it has none. */
  auto?: AutoRun | null;
}

const AT_HOME = { state: HeroState.NORMAL, second: HeroCityWarState.NORMAL, place: [], army: 0, goesHome: false };

export function groupsOf(player: Player): { made: number; all: Record<string, Group> } {
  return player.slice('groups', () => ({ made: 0, all: {} }));
}

export function groupOf(player: Player, uid: number): Group {
  const group = groupsOf(player).all[uid];
  need(group);
  return group;
}

export function newGroup(player: Player, now: number): Group {
  const uid = ++groupsOf(player).made;
  return { uid, name: '', heroes: '', created: now, changed: now, figures: [0, 0], ...AT_HOME, wounds: {} };
}

/** Refusal text: the team is busy elsewhere. */
export const BUSY_TEXT = Text.ON_DUTY;

/** Returns the group if it is at home; refuses otherwise. */
export function needFreeGroup(player: Player, uid: number): Group {
  const group = groupOf(player, uid);
  need(group.state === HeroState.NORMAL, BUSY_TEXT);
  return group;
}

/** Uids of the heroes in a team's text, which has -1 for empty places. */
export const membersOf = (team: string): string[] => team.split(',').filter((uid) => Number(uid) > 0);

/**
 * Whether the group is in a city war in which enemies are present. Only the player may withdraw it, after a warning: it
 * may not be able to return.
 */
export const isInBattle = ({ state, second }: Group): boolean =>
  state === HeroState.CITY_WAR && second === HeroCityWarState.COMBAT;

// Sending groups out and calling them home

/** State that a feature gives to a group that it sends out. */
export type Errand = Pick<Group, 'state'> & Partial<Pick<Group, 'second' | 'place' | 'army'>>;

type Act<T = void> = (group: Group, player: Player, server: GameServer) => T;

interface StateRules {
  /** Called when a group leaves this state for any reason: credits what the group has earned so far. May refuse. */
  leave: Act;
  /** Whether the group still has something to do. Idle groups are called home. */
  isBusy: Act<boolean>;
  /**
   * Only for states whose return takes time: starts the return march, or plans it for the end of the current fight. The
   * return ends with `arriveHome`.
   */
  startReturn?: Act;
}

const rulesOfState = new Map<HeroState, StateRules>();

/** Registers the rules for groups in this state. */
export const onGroupState = (state: HeroState, rules: StateRules): void => void rulesOfState.set(state, rules);

/** Sends a group out, from home or from another state that it can leave at once. */
export function sendGroup(server: GameServer, player: Player, group: Group, errand: Errand): void {
  const rules = rulesOfState.get(group.state);
  const takesTimeToReturn = !!rules?.startReturn;
  need(!takesTimeToReturn, BUSY_TEXT);
  rules?.leave(group, player, server);
  changeGroup(server, player, group, { ...AT_HOME, ...errand });
}

/** Brings a group home: at once, or by a return march where the state has one. */
export function callHome(server: GameServer, player: Player, group: Group): void {
  const startReturn = rulesOfState.get(group.state)?.startReturn;
  if (startReturn) startReturn(group, player, server);
  else if (group.state !== HeroState.NORMAL) arriveHome(server, player, group);
}

/** Ends a group's return: the group is at home, and its heroes are healed. */
export function arriveHome(server: GameServer, player: Player, group: Group): void {
  rulesOfState.get(group.state)?.leave(group, player, server);
  changeGroup(server, player, group, { ...AT_HOME, wounds: {} });
}

/** Calls a group home if it has nothing more to do where it is, for example because its war has ended. */
export function callGroupIfIdle(server: GameServer, player: Player, group: Group): void {
  if (rulesOfState.get(group.state)?.isBusy(group, player, server) === false) callHome(server, player, group);
}

export function callIdleGroups({ server, player }: Pick<Context, 'server' | 'player'>): void {
  for (const group of Object.values(groupsOf(player).all)) callGroupIfIdle(server, player, group);
}

// Changes, which the client receives at once

/** Changes a group and sends the change to its player at once, since wars and marches continue without his requests. */
export function changeGroup(server: GameServer, player: Player, group: Group, changes: Partial<Group>): void {
  const previousStatus = warStatus(group);
  Object.assign(group, changes, { changed: Math.floor(server.now) });
  const status = warStatus(group);
  const heroStatus = Object.fromEntries(membersOf(group.heroes).map((uid) => [uid, status]));
  for (const connection of server.everyone) {
    if (connection.player !== player) continue;
    connection.push('ProtoGroups_GroupsUpdateGroupsReq', { playerGroups: { [group.uid]: groupRecord(group) } });
    if (status !== previousStatus) connection.push('ProtoHero_HeroUpdateStatusReq', { heroStatus });
  }
}

/** War status of one hero, see `warStatus`. */
export const warStatusOf = (player: Player, hero: number): string =>
  warStatus(Object.values(groupsOf(player).all).find((group) => membersOf(group.heroes).includes(String(hero))));

/** War status that the client shows for the group's heroes: "state,city,cityState". */
const warStatus = (group?: Group): string =>
  group?.state === HeroState.CITY_WAR ? [group.state, group.place[0], group.second].join() : '0,0,0';

/** Full health of a hero, in hundredths of a percent. */
const FULL_HEALTH = 10000;

/** A group for the client: its heroes, where it is, its health and its automatic orders. */
export function groupRecord(group: Group): Init<Messages['ProtoGroups.PlayerGroups']> {
  const members = membersOf(group.heroes);
  const totalHealth = members.reduce((sum, uid) => sum + (group.wounds[uid] ?? FULL_HEALTH), 0);
  return {
    uid: group.uid,
    name: group.name,
    heroStr: group.heroes,
    state: group.state,
    secstate: group.second,
    param: group.place.join(','),
    battleUid: group.army,
    createts: group.created,
    changeTime: group.changed,
    // "uid,health;…" for the wounded heroes.
    hpStr: Object.entries(group.wounds)
      .map((wound) => wound.join(','))
      .join(';'),
    // Average health of the group's heroes, in hundredths of a percent.
    hpRateStr: String(Math.floor(totalHealth / members.length)),
    showPhantomBodyInfo: group.figures.join(','),
    groupSet: autoRecord(group.auto),
  };
}
