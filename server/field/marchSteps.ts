import { type Point, cellCentre, cellKey } from '../../src/fieldmap/grid';
import { Setting } from '../../src/core/settings';
import { MarchKind } from '../../src/fieldmap/rules';
import { distanceBetween, wayLength } from '../../src/fieldmap/ways';
import { Detail } from '../../src/pvp/seasonRules';
import { attributesOf, changeAttribute, FOOD, STAMINA } from '../player/attributes';
import { endAutoMarch } from '../cities/autoRuns';
import { countKills, KilledIn } from '../tasks/tasks';
import { tryStep, snapshotAll } from '../core/atOnce';
import type { GameServer } from '../core/GameServer';
import { hasResearched } from '../home/city';
import type { Player } from '../core/Player';
import { arriveHome, groupsOf } from '../troops/groups';
import { changePlayer } from '../core/reach';
import { MailKind, sendMail } from '../social/mails';
import { canPay, give, rewardsInWords, ITEM, pay, parseRewards, mergeRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { Work, countSeasonWork } from '../season/rivalry';
import { TREASURE, wayTo } from './land';
import { strikeLegend } from './legends';
import { sendCoffers } from './coffers';
import { logFight } from './log';
import { countFood, foodRoom } from './foodLimit';
import {
  Errand,
  FightKind,
  Goal,
  healthOf,
  isMoving,
  type March,
  Next,
  placeAt,
  seesFromAmbush,
  Status,
} from './March';
import { MarchCard, showCard } from './marchCards';
import {
  fightEnds,
  groupOwner,
  keeperOf,
  marchByKey,
  marchesOn,
  removeMarch,
  saveMarch,
  showSpoils,
  sendSite,
} from './marches';
import { usePotionIfWeak, saveWounds } from './potions';
import { isReservedForOthers, takeBounty, sendQuarryResult } from './quarries';
import {
  changeSite,
  dropOf,
  Kind,
  siteKindOf,
  openersOf,
  removeSite,
  siteRow,
  type Site,
  siteAt,
  strengthOfSite,
} from './sites';
import { gatheringRateOf, teamsAllowed } from './marchTeams';
import { logFind } from './treasure';
import { occupy, plotFlags } from './plots';
import { translate } from '../core/translation';

const FULL_HEALTH = 10000;
/** Seconds for which clients show a fight. */
export const FIGHT_SECONDS = 4;
const SEARCH_SECONDS = 20;
/** Seconds after the end of another march's fight at which a waiting march enters the cell. */
const SECONDS_AFTER_FIGHT = 0.1;
/** Rounding error of times, in seconds. Without it, `Math.floor` could lose the last unit of a full load. */
const CLOCK_ERROR = 1e-6;
/** Seconds that a computer player's team stays on a cell or in ambush. */
const SECONDS_OF_STAY = 2400;
/** An attacker's strength changes at random by up to this share, up or down. */
const LARGEST_LUCK = 0.15;
/** Share of its health that a team loses when it strikes a legendary hero. */
const LOSS_AGAINST_LEGEND = 0.5;
/** Largest share of its health that the winner of a fight loses. */
export const LARGEST_LOSS_OF_WINNER = 0.7;
/** A march fights the moving march that it pursues when they are at most this many pixels apart. */
const FIGHT_DISTANCE = 350;
/** Id of the player's attribute with the highest level of a field monster that he has beaten. */
export const HUNTED_LEVEL = 20194;
const LONGEST_CHASE_SECONDS = 600;
/** Mail template that lists what a march has brought home. */
const RETURN_MAIL = 1003;

type Rule = (server: GameServer, march: March, now: number) => void;

/** Functions for what happens to a march. Each map has its own; escorts and the beast have their own on every map. */
interface Rules {
  arrive: Rule;
  comeHome: Rule;
  /** The march has finished its stay at the target, for example because its load is full. */
  finish: Rule;
  /** Called after a fight between two marches. Only the winner's `beaten` is called, if his rules contain one. */
  beaten?: (server: GameServer, loser: March, winner: March) => void;
  /** Called when an enemy march reaches this one. Without this function, the two marches fight as usual. */
  caught?: (server: GameServer, attacker: March, march: March, now: number) => void;
}

const rules = new Map<number, Rules>([[TREASURE, { arrive: arriveOnLand, comeHome: endMarch, finish: turnBack }]]);

/** Sets the rules for a map or, for escorts and the beast, for a `MarchKind`. */
export const setMarchRules = (kind: number, marchRules: Rules): void => void rules.set(kind, marchRules);

const rulesOf = ({ cart, beast, map }: March): Rules =>
  rules.get(cart ? MarchKind.ESCORT : beast ? MarchKind.BOSS : map)!;
const arrive: Rule = (server, march, now) => rulesOf(march).arrive(server, march, now);
const comeHome: Rule = (server, march, now) => rulesOf(march).comeHome(server, march, now);

// Sending marches to a target and back home

/**
 * Starts a march from its current position, with what it has gathered there. Returns false if no route leads to `to`.
 */
export function walk(server: GameServer, march: March, to: Point, now: number, changes: Partial<March> = {}): boolean {
  storeGathered(server, march, now);
  const from = placeAt(march, now);
  const way = distanceBetween(from, to) < 1 ? [from, to] : wayTo(from, to, march.map);
  if (!way) return false;
  // If the monster at the march's target is gone, the player gets back the stamina for the hunt.
  if (!siteAt(server, march.target)) giveBackStamina(server, march);
  saveMarch(server, march, {
    status: Status.MOVES,
    follows: '',
    fight: null,
    ...(changes.target && { goal: goalAt(server, march, changes.target) }),
    ...changes,
    way,
    at: from,
    gone: 0,
    since: now,
    until: now + wayLength(way) / (changes.speed ?? march.speed),
  });
  return true;
}

/** Gives back the stamina that a player paid for a hunt that does not take place. */
function giveBackStamina(server: GameServer, march: March): void {
  const { stamina } = march;
  const owner = stamina ? groupOwner(server, march) : null;
  march.stamina = 0;
  if (owner) changePlayer(server, owner, (context) => give(context, `${ITEM}:${STAMINA}:${stamina}`));
}

const goalAt = (server: GameServer, { map }: March, target: Point): Goal | undefined =>
  map === TREASURE && siteAt(server, target) ? Goal.SITE : undefined;

/** Sends a march to its home cell. */
export function turnBack(server: GameServer, march: March, now: number): void {
  const target = march.homeCell;
  const home = cellCentre(target.x, target.y);
  // Speed-ups that were paid for end when the march reaches its target.
  const haste = isMoving(march) ? march.haste : 1;
  const changes = { status: Status.RETURNS, errand: Errand.GO, target, haste, stamina: 0 };
  if (!walk(server, march, home, now, changes)) comeHome(server, march, now);
}

/** Where and when a march would meet another one. Null if no route leads there or the chase would take too long. */
export function meet(
  march: March,
  other: March,
  now: number,
  speed = march.speed,
): { place: Point; time: number } | null {
  const from = placeAt(march, now);
  let time = now;
  for (let step = 0; step < 12; step++) {
    const place = placeAt(other, time);
    const way = wayTo(from, place, march.map);
    if (!way) return null;
    const next = now + wayLength(way) / speed;
    if (Math.abs(next - time) < 0.5) return { place, time: next };
    time = next;
  }
  return time - now < LONGEST_CHASE_SECONDS ? { place: placeAt(other, time), time } : null;
}

export function chase(
  server: GameServer,
  march: March,
  other: March,
  now: number,
  changes: Partial<March> = {},
): boolean {
  const meeting = meet(march, other, now, changes.speed);
  const errand = { ...changes, follows: other.key, target: other.target, errand: Errand.GO };
  return !!meeting && walk(server, march, meeting.place, now, errand);
}

/** Removes a march from the map and gives its goods to its owner. Goods of automatic groups may wait to be claimed. */
export function endMarch(server: GameServer, march: March): void {
  removeMarch(server, march);
  const owner = groupOwner(server, march);
  if (!owner) return;
  const group = groupsOf(owner).all[march.group];
  const most = numberSetting(Setting.MOST_FIELD_REWARDS) * teamsAllowed(owner);
  const isKept = group && endAutoMarch(server, owner, group, { goods: march.goods, isBeaten: !healthOf(march), most });
  if (march.goods && !isKept) {
    changePlayer(server, owner, (context) => give(context, march.goods));
    sendMail(server, owner, {
      kind: MailKind.REPORT,
      template: RETURN_MAIL,
      title: '',
      text: rewardsInWords(march.goods, ' · '),
      sender: translate('Your men'),
    });
  }
  if (group) arriveHome(server, owner, group);
}

// Gathering resources at a site

/** Moves what the march has gathered so far from the site to `goods`. */
export function storeGathered(server: GameServer, march: March, now: number): void {
  const site = march.map === TREASURE ? siteAt(server, march.target) : undefined;
  if (march.status !== Status.COLLECTS || !site || siteKindOf(site) !== Kind.RESOURCE) return;
  const key = cellKey(march.target.x, march.target.y);
  const seconds = Math.min(now, march.until) - march.since;
  const amount = Math.min(Math.floor((seconds + CLOCK_ERROR) * march.rate), Math.ceil(site.left));
  if (amount <= 0) return;
  march.since = now;
  const [, item] = siteRow(site).data.split(':').map(Number);
  march.goods = mergeRewards([march.goods, `3:${item}:${amount}`].filter(Boolean));
  const owner = item === FOOD ? groupOwner(server, march) : null;
  if (owner) countFood(server, owner, amount);
  // In a season, what players gather counts for their server. A march that is recalled early adds its gathering time,
  // but no full load.
  const loads = Number(now >= march.until);
  countSeasonWork(server, march.leader.uid, Work.GATHERING, loads, {
    [`${Detail.LOADS}_${item}`]: loads,
    [`${Detail.LOADS_OF_LEVEL}_${item}_${siteRow(site).lv}`]: loads,
    [`${Detail.TIME_GATHERING}_${item}`]: Math.floor(seconds),
  });
  if (site.left - amount < 1) removeSite(server, key);
  else changeSite(server, key, { left: site.left - amount });
  sendSite(server, key);
  if (site.from && !site.isOfBeast && site.left - amount < 1) logFind(server, march.leader.name, `3:${item}:${amount}`);
}

export function carriedResources(march: March): number {
  return parseRewards(march.goods)
    .filter(({ id }) => id >= 10002 && id <= 10006)
    .reduce((sum, { count }) => sum + count, 0);
}

function gather(server: GameServer, march: March, site: Site, now: number): void {
  if ((site.from ?? 0) > now) {
    turnBack(server, march, now);
    return;
  }
  const [, item] = siteRow(site).data.split(':').map(Number);
  const owner = groupOwner(server, march);
  const room = owner && item === FOOD ? foodRoom(server, owner) : Infinity;
  const amount = Math.min(march.load - carriedResources(march), site.left, room);
  if (amount < 1) {
    turnBack(server, march, now);
    return;
  }
  march.fight = null;
  // Computes the rate anew: `march.rate` may still be that of a ruin that the march has searched.
  const group = owner && groupsOf(owner).all[march.group];
  const rate = group ? gatheringRateOf(owner, group) : march.rate;
  collect(server, march, now, amount / rate, rate);
}

/** Lets a march gather or search at its target for `seconds`. */
function collect(server: GameServer, march: March, now: number, seconds: number, rate: number): void {
  const { x, y } = march.target;
  saveMarch(server, march, {
    status: Status.COLLECTS,
    rate,
    at: cellCentre(x, y),
    way: [],
    since: now,
    until: now + seconds,
  });
}

// Fights with monsters and with other marches

export const luck = () => 1 + LARGEST_LUCK * (2 * Math.random() - 1);

export function hurt(server: GameServer, march: March, share: number): void {
  for (const member of march.team) member.health = Math.max(0, Math.floor(member.health * (1 - share)));
  saveWounds(server, march);
}

export const strengthOf = (march: March): number => (march.power * healthOf(march)) / FULL_HEALTH;

export function showFight(
  server: GameServer,
  march: March,
  now: number,
  fight: NonNullable<March['fight']>,
  next: Next,
): void {
  saveMarch(server, march, {
    at: placeAt(march, now),
    status: Status.FIGHTS,
    way: [],
    since: now,
    until: now + FIGHT_SECONDS,
    fight,
    next: fight.won ? next : Next.GO_HOME,
  });
}

/** A strike at a legendary hero counts for the hunt even if he survives. The team returns home wounded. */
function strikeAtLegend(server: GameServer, march: March, now: number): void {
  const goods = strikeLegend(server, march, strengthOf(march) * luck(), now);
  march.goods = mergeRewards([march.goods, goods].filter(Boolean));
  hurt(server, march, LOSS_AGAINST_LEGEND);
  // Clients show the hero until the end of the fight, even if this strike has defeated him.
  sendSite(server, cellKey(march.target.x, march.target.y), siteAt(server, march.target) ? 0 : now + FIGHT_SECONDS);
  showFight(server, march, now, { kind: FightKind.MONSTER, won: true, against: '' }, Next.GO_HOME);
  showSpoils(server, march, goods);
}

function hunt(server: GameServer, march: March, site: Site, now: number): void {
  if (site.legend) {
    strikeAtLegend(server, march, now);
    return;
  }
  march.stamina = 0;
  const key = cellKey(march.target.x, march.target.y);
  const teamStrength = strengthOf(march) * luck();
  const monsterStrength = (strengthOfSite(site) * site.health) / FULL_HEALTH;
  const { quarry } = site;
  const won = teamStrength >= monsterStrength;
  const owner = groupOwner(server, march);
  const booty = won && quarry && owner ? takeBounty(owner, quarry, server.now) : dropOf(site);
  if (won) {
    hurt(server, march, (LARGEST_LOSS_OF_WINNER * monsterStrength) / teamStrength);
    march.goods = mergeRewards([march.goods, booty].filter(Boolean));
    removeSite(server, key);
    if (!quarry) saveHuntedLevel(server, march, siteRow(site).lv);
    countSeasonWork(server, march.leader.uid, Work.HUNT, 1, { [`${Detail.MONSTERS_OF_LEVEL}_${siteRow(site).lv}`]: 1 });
    countKilledSoldiers(server, march.leader.uid);
  } else {
    hurt(server, march, 1);
    changeSite(server, key, { health: Math.max(1, Math.floor(site.health * (1 - teamStrength / monsterStrength))) });
    if (quarry && march.leader.uid !== quarry.finder) quarry.helpers.push(march.leader.uid);
  }
  if (quarry) sendQuarryResult(server, quarry, won);
  sendSite(server, key, now + FIGHT_SECONDS);
  showFight(server, march, now, { kind: FightKind.MONSTER, won, against: '' }, Next.GO_HOME);
  if (won) showSpoils(server, march, booty);
}

/** Soldiers that count as killed for each defeated team. */
const SOLDIERS_OF_TEAM = 100;

function countKilledSoldiers(server: GameServer, uid: number): void {
  const winner = server.playerByUid(uid);
  if (winner) changePlayer(server, winner, (context) => countKills(context, KilledIn.FIELD_MAP, SOLDIERS_OF_TEAM));
}

/** Saves the highest monster level that the player has beaten: he may hunt monsters of the next level. */
function saveHuntedLevel(server: GameServer, march: March, level: number): void {
  const owner = groupOwner(server, march);
  const most = owner ? (attributesOf(owner)[HUNTED_LEVEL] ?? 0) : Infinity;
  if (owner && level > most)
    changePlayer(server, owner, (context) => changeAttribute(context, HUNTED_LEVEL, level - most));
}

/** Two marches fight. Clients of both players show the fight; the loser returns home. */
export function fight(server: GameServer, attacker: March, defender: March, now: number, kind = FightKind.MARCH): void {
  for (const march of [attacker, defender]) storeGathered(server, march, now);
  const afterwards = [nextAfter(attacker, defender), nextAfter(defender, attacker)];
  // The pursuit ends with this fight.
  if (attacker.follows === defender.key) attacker.follows = '';
  if (defender.follows === attacker.key) defender.follows = '';
  if (attacker.goal === Goal.TEAM) delete attacker.goal;
  const attackerStrength = strengthOf(attacker) * luck();
  const defenderStrength = strengthOf(defender);
  const won = attackerStrength >= defenderStrength;
  const [winner, loser] = won ? [attacker, defender] : [defender, attacker];
  hurt(
    server,
    winner,
    (LARGEST_LOSS_OF_WINNER * Math.min(attackerStrength, defenderStrength)) /
      Math.max(attackerStrength, defenderStrength, 1),
  );
  hurt(server, loser, 1);
  winner.kills++;
  countKilledSoldiers(server, winner.leader.uid);
  rulesOf(winner).beaten?.(server, loser, winner);
  if (attacker.map === TREASURE)
    logFight(server, attacker, defender, winner, siteAt(server, defender.target)?.id ?? 0, now);
  showFight(server, attacker, now, { kind, won, against: defender.key }, afterwards[0]);
  const suffered = kind === FightKind.FROM_AMBUSH ? FightKind.AMBUSHED : kind;
  const defenderFight = { kind: suffered, won: !won, against: attacker.key };
  showFight(server, defender, now, defenderFight, afterwards[1]);
}

/** What a march does after a fight with another one. */
function nextAfter({ status, next, follows, map }: March, other: March): Next {
  const wasGoingHome = status === Status.RETURNS || (status === Status.FIGHTS && next === Next.GO_HOME);
  // On the treasure map, a march that pursued another one has no other target, so it returns home.
  const isDone = follows === other.key && map === TREASURE;
  return wasGoingHome || isDone ? Next.GO_HOME : Next.CONTINUE;
}

// Arrival at the target: searching ruins, taking plots and meeting other marches

export function areEnemies(a: March, b: March): boolean {
  if (b.cart) return a.leader.uid !== b.leader.uid;
  return a.map ? a.leader.side !== b.leader.side : a.leader.server !== b.leader.server;
}

function search(server: GameServer, march: March, site: Site, now: number): void {
  const { uid } = march.leader;
  if (site.opened.includes(uid)) {
    turnBack(server, march, now);
    return;
  }
  if (site.opened.length >= openersOf(site)) {
    giveUpMarch(server, march, now);
    return;
  }
  const key = cellKey(march.target.x, march.target.y);
  march.goods = mergeRewards([march.goods, dropOf(site)].filter(Boolean));
  changeSite(server, key, { opened: [...site.opened, uid] });
  countSeasonWork(server, uid, Work.TREASURE);
  if (site.isCoffer) sendCoffers(server);
  else if (site.opened.length >= openersOf(site)) removeSite(server, key);
  sendSite(server, key);
  collect(server, march, now, SEARCH_SECONDS, 1 / SEARCH_SECONDS);
  showSpoils(server, march, dropOf(site));
}

/** Takes the plot (a map cell that a server can own) at the target. The player pays flags only if he gets the plot. */
function takePlot(server: GameServer, march: March, now: number): void {
  const owner = groupOwner(server, march);
  const hasFlags = !owner || canPay(owner, plotFlags());
  const won = hasFlags && occupy(server, march);
  if (won && owner) changePlayer(server, owner, (context) => pay(context, plotFlags()));
  const kind = hasFlags ? FightKind.PLOT : FightKind.NO_FLAG;
  showFight(server, march, now, { kind, won, against: '' }, Next.GO_HOME);
}

/**
 * Handles other marches at the target: fights the pursued march or the one that holds the cell, or waits for the end of
 * a fight there. Returns false if the cell is free.
 */
export function meetOthers(server: GameServer, march: March, now: number): boolean {
  const { map, follows, target } = march;
  // Pursuers can fight while another fight is shown, so a cell may have two winners at once. A winner must not wait for
  // other fights here: both winners would wait for each other forever.
  const fightOver = follows || march.status === Status.FIGHTS ? 0 : fightEnds(server, target, map);
  if (fightOver > now) {
    // The march waits where it is: only the end of the fight decides who holds the cell.
    const place = placeAt(march, now);
    saveMarch(server, march, {
      at: place,
      way: [place, place],
      gone: 0,
      since: now,
      until: fightOver + SECONDS_AFTER_FIGHT,
    });
    return true;
  }
  const other = follows ? marchByKey(server, follows, map) : keeperOf(server, target, march.leader.server, map);
  if (!follows && (!other || other === march)) return false;
  // Allies, protected marches and marches without health cannot be attacked.
  if (!other || !areEnemies(march, other) || other.coverUntil > now || !healthOf(other))
    giveUpMarch(server, march, now);
  else if (!follows || distanceBetween(placeAt(march, now), placeAt(other, now)) <= FIGHT_DISTANCE)
    (rulesOf(other).caught ?? fight)(server, march, other, now);
  else if (!chase(server, march, other, now)) giveUpMarch(server, march, now);
  return true;
}

/** Ends the errand of a march because its target is gone or cannot be used. The march returns home. */
export function giveUpMarch(server: GameServer, march: March, now: number): void {
  if (march.grail) {
    // The bearer of the grail, which brings points in the king war, stays on the map: at home no enemy could take the
    // grail.
    saveMarch(server, march, {
      status: Status.STATIONED,
      at: placeAt(march, now),
      way: [],
      since: now,
      until: 0,
      follows: '',
      fight: null,
    });
    return;
  }
  giveBackStamina(server, march);
  turnBack(server, march, now);
  if (march.map === TREASURE) showCard(server, march, MarchCard.TURNS_BACK);
}

/** Whether the owner lacks the research for this site. His marches may attack teams there, but not use the site. */
const isLockedFor = (owner: Player | null, site: Site): boolean => !!owner && !hasResearched(owner, siteRow(site).tid);

function arriveOnLand(server: GameServer, march: March, now: number): void {
  // Several marches may strike at a legendary hero at once: they do not fight each other.
  if (!siteAt(server, march.target)?.legend && meetOthers(server, march, now)) return;
  if (march.errand === Errand.OCCUPY) {
    takePlot(server, march, now);
    return;
  }
  const site = siteAt(server, march.target);
  const { x, y } = march.target;
  if (!site && march.goal && march.errand !== Errand.AMBUSH) giveUpMarch(server, march, now);
  else if (!site) {
    const status = march.errand === Errand.AMBUSH ? Status.AMBUSHES : Status.STATIONED;
    // Players recall their teams themselves. Teams of computer players leave after `SECONDS_OF_STAY`.
    const until = march.group ? 0 : now + SECONDS_OF_STAY;
    saveMarch(server, march, { status, at: cellCentre(x, y), way: [], since: now, until, fight: null });
  } else if (isLockedFor(groupOwner(server, march), site) || isReservedForOthers(march.leader.uid, site, now))
    giveUpMarch(server, march, now);
  else if (siteKindOf(site) === Kind.RESOURCE) gather(server, march, site, now);
  else if (siteKindOf(site) === Kind.MONSTER) hunt(server, march, site, now);
  else search(server, march, site, now);
}

/** Ends the current status of a march, such as a fight or the way to its target, and begins the next one. */
export function endStep(server: GameServer, march: March): void {
  snapshotAll(march);
  const now = march.until;
  switch (march.status) {
    case Status.RETURNS:
      comeHome(server, march, now);
      return;
    case Status.MOVES:
      arrive(server, march, now);
      return;
    case Status.FIGHTS:
      continueAfterFight(server, march, now);
      return;
    default:
      rulesOf(march).finish(server, march, now);
  }
}

function continueAfterFight(server: GameServer, march: March, now: number): void {
  const { x, y } = march.target;
  const targetPixel = cellCentre(x, y);
  if (march.map === TREASURE) usePotionIfWeak(server, march, march.next === Next.GO_HOME);
  if (march.next === Next.GO_HOME || !healthOf(march)) turnBack(server, march, now);
  // Continues the pursuit that the fight has interrupted.
  else if (march.follows) meetOthers(server, march, now);
  else if (distanceBetween(march.at, targetPixel) < 1) arrive(server, march, now);
  else if (!walk(server, march, targetPixel, now)) turnBack(server, march, now);
}

/** Seconds after which `endStep` is tried again for a march if it has thrown an error. */
const SECONDS_TO_RETRY = 60;

/**
 * Calls `endStep` for all marches whose status is over, in the order of time, also for the time in which the server was
 * stopped.
 */
export function runDueSteps(server: GameServer, map: number): void {
  const { now } = server;
  const due = () =>
    Object.values(marchesOn(server, map))
      .filter(({ until }) => until > 0 && until <= now)
      .sort((a, b) => a.until - b.until);
  for (let list = due(); list.length; list = due())
    for (const march of list)
      if (march.until > 0 && march.until <= now && !tryStep(server, () => endStep(server, march)))
        saveMarch(server, march, { until: now + SECONDS_TO_RETRY });
}

/** Marches in ambush attack enemies who come near, except where fights are forbidden. */
export function springAmbushes(server: GameServer, isPeaceful: (place: Point) => boolean): void {
  const { now } = server;
  const marches = Object.values(marchesOn(server));
  const hidden = marches.filter(({ status }) => status === Status.AMBUSHES);
  for (const march of hidden.length ? marches : []) {
    if (march.status !== Status.MOVES || march.coverUntil > now || march.cart || march.beast) continue;
    const place = placeAt(march, now);
    const ambush = hidden.find((one) => areEnemies(one, march) && seesFromAmbush(one, place));
    if (ambush && !isPeaceful(place)) fight(server, ambush, march, now, FightKind.FROM_AMBUSH);
  }
}
