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

/** A team of heroes that is sent as one. */
export interface Group {
  uid: number;
  name: string;
  /** Uids by place. */
  heroes: string;
  created: number;
  changed: number;
  /** Phantom cards that its hero and its troop are shown as; 0 for none. */
  figures: [hero: number, troop: number];
  /** Where it is, and what it does there. */
  state: HeroState;
  second: HeroCityWarState;
  /** In a city war the city, how often it was revived there, and its side: 1 attacks, 2 defends. */
  place: number[];
  /** The number under which others know it there. */
  army: number;
  /** When its last fight for a city began, in server seconds. */
  fightsSince?: number;
  /** Its automatic orders were cancelled while it fought for a city: it goes home when the war is over. */
  goesHome?: boolean;
  /** Health of heroes that are hurt, in hundredths of a percent by uid. */
  wounds: Record<string, number>;
  /** What it does by itself. */
  auto?: AutoRun | null;
}

/** Where a feature sends a group. */
export type Errand = Pick<Group, 'state'> & Partial<Pick<Group, 'second' | 'place' | 'army'>>;

const AT_HOME = { state: HeroState.NORMAL, second: HeroCityWarState.NORMAL, place: [], army: 0, goesHome: false };
const WHOLE = 10000;
/** Says that a team is busy elsewhere. */
export const ON_DUTY = Text.ON_DUTY;

export function groupsOf(player: Player): { made: number; all: Record<string, Group> } {
  return player.slice('groups', () => ({ made: 0, all: {} }));
}

export function groupOf(player: Player, uid: number): Group {
  const group = groupsOf(player).all[uid];
  need(group);
  return group;
}

/** The group, when it can be sent somewhere now. */
export function freeGroup(player: Player, uid: number): Group {
  const group = groupOf(player, uid);
  need(group.state === HeroState.NORMAL, ON_DUTY);
  return group;
}

/** In the war for a city, with enemies there. Only its player himself takes it out, when he has been asked: it may not return. */
export const isInBattle = ({ state, second }: Group): boolean =>
  state === HeroState.CITY_WAR && second === HeroCityWarState.COMBAT;

export const membersOf = (team: string): string[] => team.split(',').filter((uid) => Number(uid) > 0);

/** What the status of its heroes says of a war for a city: "state,city,cityState". */
const warStatus = (group?: Group): string =>
  group?.state === HeroState.CITY_WAR ? [group.state, group.place[0], group.second].join() : '0,0,0';

export const warStatusOf = (player: Player, hero: number): string =>
  warStatus(Object.values(groupsOf(player).all).find((group) => membersOf(group.heroes).includes(String(hero))));

export function newGroup(player: Player, now: number): Group {
  const uid = ++groupsOf(player).made;
  return { uid, name: '', heroes: '', created: now, changed: now, figures: [0, 0], ...AT_HOME, wounds: {} };
}

type Act<T = void> = (group: Group, player: Player, server: GameServer) => T;

interface Place {
  /** However a group leaves: books what it has earned there up to now. It may refuse. */
  leave: Act;
  /** There is still something for it to do. Whoever has nothing to do comes home by himself. */
  isBusy: Act<boolean>;
  /** Where the way home takes time: sets out on it, or will do so after the fight that goes on. `arriveHome` ends the way. */
  walkHome?: Act;
}
const places = new Map<HeroState, Place>();

/** What a feature does with the groups that it sends out. */
export const onDuty = (state: HeroState, place: Place): void => void places.set(state, place);

/** From home or from another errand. */
export function sendGroup(server: GameServer, player: Player, group: Group, errand: Errand): void {
  const place = places.get(group.state);
  need(!place?.walkHome, ON_DUTY);
  place?.leave(group, player, server);
  change(server, player, group, { ...AT_HOME, ...errand });
}

/** It is there, and its heroes recover. */
export function arriveHome(server: GameServer, player: Player, group: Group): void {
  places.get(group.state)?.leave(group, player, server);
  change(server, player, group, { ...AT_HOME, wounds: {} });
}

/** At once, or on foot. */
export function callHome(server: GameServer, player: Player, group: Group): void {
  const walkHome = places.get(group.state)?.walkHome;
  if (walkHome) walkHome(group, player, server);
  else if (group.state !== HeroState.NORMAL) arriveHome(server, player, group);
}

export function callIfIdle(server: GameServer, player: Player, group: Group): void {
  if (places.get(group.state)?.isBusy(group, player, server) === false) callHome(server, player, group);
}

export function callIdle({ server, player }: Pick<Context, 'server' | 'player'>): void {
  for (const group of Object.values(groupsOf(player).all)) callIfIdle(server, player, group);
}

/** Wars and marches go on by their own clocks: the player hears of every change as soon as he is there. */
export function change(server: GameServer, player: Player, group: Group, changes: Partial<Group>): void {
  const before = warStatus(group);
  Object.assign(group, changes, { changed: Math.floor(server.now) });
  const status = warStatus(group);
  for (const line of server.everyone) {
    if (line.player !== player) continue;
    line.push('ProtoGroups_GroupsUpdateGroupsReq', { playerGroups: { [group.uid]: groupRecord(group) } });
    if (status !== before)
      line.push('ProtoHero_HeroUpdateStatusReq', {
        heroStatus: Object.fromEntries(membersOf(group.heroes).map((uid) => [uid, status])),
      });
  }
}

export function groupRecord(group: Group): Init<Messages['ProtoGroups.PlayerGroups']> {
  const members = membersOf(group.heroes);
  const health = members.reduce((sum, uid) => sum + (group.wounds[uid] ?? WHOLE), 0) / members.length;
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
    hpStr: Object.entries(group.wounds)
      .map((wound) => wound.join(','))
      .join(';'),
    hpRateStr: String(Math.floor(health)),
    showPhantomBodyInfo: group.figures.join(','),
    groupSet: autoRecord(group.auto),
  };
}
