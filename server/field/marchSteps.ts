import { type Point, cellCentre, cellKey } from '../../src/fieldmap/grid';
import { Setting } from '../../src/core/settings';
import { MarchKind } from '../../src/fieldmap/rules';
import { distanceBetween, wayLength } from '../../src/fieldmap/ways';
import { Detail } from '../../src/pvp/seasonRules';
import { attributesOf, changeAttribute, FOOD, STAMINA, SILVER } from '../player/attributes';
import { endAutoMarch } from '../cities/autoRuns';
import { countKills, KilledIn } from '../tasks/tasks';
import { tryStep, snapshotAll } from '../core/atOnce';
import type { GameServer } from '../core/GameServer';
import { hasResearched } from '../home/city';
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
  FULL_HEALTH,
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
  SiteKind,
  siteKindOf,
  openersOf,
  removeSite,
  siteRow,
  type Site,
  siteAt,
  strengthOfSite,
  contentsOf,
  isKingsChest,
} from './sites';
import { gatheringRateOf, teamsAllowed } from './marchTeams';
import { logFind } from './treasure';
import { occupy, plotFlags } from './plots';
import { translate } from '../core/translation';

// The course of a march on a field map. `walk` and `chase` send it to a target. Its status ends at `until`: each second,
// `runDueSteps` calls `endStep` for these marches, which begins the next status. At the target, the march fights the march
// that holds the cell, or uses the site there. Clients show the fight; then `continueAfterFight` sends the march on.
// `turnBack` sends it home, where `endMarch` gives its goods to the player. The other maps have their own `Rules`.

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
/** Soldiers that count as killed for each defeated team. */
const SOLDIERS_OF_TEAM = 100;
/** Longest time until a march meets the one that it pursues. */
const LONGEST_CHASE_SECONDS = 600;
/** How often `meetingOf` computes the meeting place anew, and the error in seconds that it accepts. */
const ROUNDS_TO_MEET = 12;
const MEETING_ERROR = 0.5;
/** Seconds after which `endStep` is tried again for a march if it has thrown an error. */
const SECONDS_TO_RETRY = 60;
/** Item id. The ids from `SILVER` to `IRON` are those of the resources. */
const IRON = 10006;
/** Mail template that lists what a march has brought home. */
const RETURN_MAIL = 1003;

type Rule = (server: GameServer, march: March, now: number) => void;

/** Functions for what happens to a march. Each map has its own; escorts and the beast have their own on every map. */
interface Rules {
  /** The march has reached its target. */
  arrive: Rule;
  /** The march has returned to its home cell. */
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

function rulesOf({ cart, beast, map }: March): Rules {
  if (cart) return rules.get(MarchKind.ESCORT)!;
  return rules.get(beast ? MarchKind.BOSS : map)!;
}

// Sending marches to a target

/**
 * Starts a march from its current position, with what it has gathered there. `changes`: what else changes with the new
 * way, such as the target, the speed or the status. Returns false if no route leads to `to`.
 */
export function walk(server: GameServer, march: March, to: Point, now: number, changes: Partial<March> = {}): boolean {
  storeGathered(server, march, now);
  const from = placeAt(march, now);
  const isThere = distanceBetween(from, to) < 1;
  const way = isThere ? [from, to] : wayTo(from, to, march.map);
  if (!way) return false;

  // If the monster that the march was sent to is gone, the hunt costs no stamina.
  if (!siteAt(server, march.target)) giveBackStamina(server, march);

  const { target: newTarget, speed = march.speed } = changes;
  const isSentToSite = !!newTarget && march.map === TREASURE && !!siteAt(server, newTarget);
  saveMarch(server, march, {
    status: Status.MOVES,
    follows: '',
    fight: null,
    ...(newTarget && { goal: isSentToSite ? Goal.SITE : undefined }),
    ...changes,
    way,
    at: from,
    gone: 0,
    since: now,
    until: now + wayLength(way) / speed,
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

/**
 * Where and when a march would meet another one. Null if no route leads there or the chase would take too long. The other
 * march moves on meanwhile, so the place is found in rounds: each computes the way to where the other march will be at
 * the arrival time of the round before.
 */
export function meetingOf(
  march: March,
  other: March,
  now: number,
  speed = march.speed,
): { place: Point; time: number } | null {
  const from = placeAt(march, now);
  let expectedArrival = now;
  for (let round = 0; round < ROUNDS_TO_MEET; round++) {
    const place = placeAt(other, expectedArrival);
    const way = wayTo(from, place, march.map);
    if (!way) return null;
    const arrival = now + wayLength(way) / speed;
    const isExact = Math.abs(arrival - expectedArrival) < MEETING_ERROR;
    if (isExact) return { place, time: arrival };
    expectedArrival = arrival;
  }
  // An inexact meeting is enough: if the other march is somewhere else, the pursuit continues (see `attackOrGiveUp`).
  const isInTime = expectedArrival - now < LONGEST_CHASE_SECONDS;
  return isInTime ? { place: placeAt(other, expectedArrival), time: expectedArrival } : null;
}

/** Sends a march after a moving one, to the place where the two will meet. Returns false if they cannot meet. */
export function chase(
  server: GameServer,
  march: March,
  pursued: March,
  now: number,
  changes: Partial<March> = {},
): boolean {
  const meeting = meetingOf(march, pursued, now, changes.speed);
  if (!meeting) return false;
  // In the king war, the pursuer continues to the target of the other march after a victory.
  const { key: follows, target } = pursued;
  return walk(server, march, meeting.place, now, { ...changes, follows, target, errand: Errand.GO });
}

// The end of a status, and the beginning of the next one

/**
 * Calls `endStep` for all marches whose status is over, in the order of time, also for the time in which the server was
 * stopped.
 */
export function runDueSteps(server: GameServer, map: number): void {
  const { now } = server;
  const isDue = ({ until }: March) => until > 0 && until <= now;
  const dueMarches = () =>
    Object.values(marchesOn(server, map))
      .filter(isDue)
      .sort((a, b) => a.until - b.until);
  // The next status of a march may be over, too.
  for (let marches = dueMarches(); marches.length; marches = dueMarches())
    for (const march of marches) {
      // An earlier march of this round may have changed this one, for example by a fight.
      const hasFailed = isDue(march) && !tryStep(server, () => endStep(server, march));
      if (hasFailed) saveMarch(server, march, { until: now + SECONDS_TO_RETRY });
    }
}

/** Ends the current status of a march, such as a fight or the way to its target, and begins the next one. */
export function endStep(server: GameServer, march: March): void {
  // Keeps the state of the march, so that a failed step can restore it.
  snapshotAll(march);
  // The next status begins when this one was over, which may have been while the server was stopped.
  const now = march.until;
  switch (march.status) {
    case Status.RETURNS:
      rulesOf(march).comeHome(server, march, now);
      return;
    case Status.MOVES:
      rulesOf(march).arrive(server, march, now);
      return;
    case Status.FIGHTS:
      continueAfterFight(server, march, now);
      return;
    default:
      rulesOf(march).finish(server, march, now);
  }
}

/** Clients have shown a march's fight: it returns home, resumes its pursuit or does its errand at its target. */
function continueAfterFight(server: GameServer, march: March, now: number): void {
  const goesHome = march.next === Next.GO_HOME;
  if (march.map === TREASURE) usePotionIfWeak(server, march, goesHome);
  const isBeaten = !healthOf(march);
  if (goesHome || isBeaten) {
    turnBack(server, march, now);
    return;
  }
  if (march.follows) {
    meetOthers(server, march, now);
    return;
  }

  // The fight may have taken place on the way to the target.
  const target = cellCentre(march.target.x, march.target.y);
  const isAtTarget = distanceBetween(march.at, target) < 1;
  if (isAtTarget) rulesOf(march).arrive(server, march, now);
  else if (!walk(server, march, target, now)) turnBack(server, march, now);
}

// Arrival at the target

/**
 * A march has reached its target on the treasure map: it fights the march that holds the cell, or does its errand there.
 */
function arriveOnLand(server: GameServer, march: March, now: number): void {
  const site = siteAt(server, march.target);
  // Several marches may strike at a legendary hero at once: they do not fight each other.
  if (!site?.legend && meetOthers(server, march, now)) return;

  if (march.errand === Errand.OCCUPY) {
    takePlot(server, march, now);
    return;
  }
  if (!site) {
    const isTargetGone = march.goal && march.errand !== Errand.AMBUSH;
    if (isTargetGone) giveUpMarch(server, march, now);
    else stayOnCell(server, march, now);
    return;
  }

  // A player without the research for a site may attack teams there, but not use the site.
  const owner = groupOwner(server, march);
  const isLocked = !!owner && !hasResearched(owner, siteRow(site).tid);
  const kind = siteKindOf(site);
  if (isLocked || isReservedForOthers(march.leader.uid, site, now)) giveUpMarch(server, march, now);
  else if (kind === SiteKind.RESOURCE) gather(server, march, site, now);
  else if (site.legend) strikeAtLegend(server, march, now);
  else if (kind === SiteKind.MONSTER) hunt(server, march, site, now);
  else search(server, march, site, now);
}

/**
 * Handles other marches at the target: fights the pursued march or the one that holds the cell, or waits for the end of
 * a fight there. Returns false if the cell is free.
 */
export function meetOthers(server: GameServer, march: March, now: number): boolean {
  const { map, follows: pursuedKey, target } = march;
  if (pursuedKey) {
    attackOrGiveUp(server, march, marchByKey(server, pursuedKey, map), now);
    return true;
  }

  // While clients still show a fight on the cell, the march waits where it is: only then is it known who holds the cell.
  // A march that has just won its own fight does not wait: a cell can have two winners at once, who would wait for each
  // other forever.
  const hasJustWon = march.status === Status.FIGHTS;
  const fightEnd = fightEnds(server, target, map);
  if (!hasJustWon && fightEnd > now) {
    const place = placeAt(march, now);
    const until = fightEnd + SECONDS_AFTER_FIGHT;
    saveMarch(server, march, { at: place, way: [place, place], gone: 0, since: now, until });
    return true;
  }

  const holder = keeperOf(server, target, march.leader.server, map);
  const isCellFree = !holder || holder === march;
  if (isCellFree) return false;
  attackOrGiveUp(server, march, holder, now);
  return true;
}

/**
 * A march attacks another one, or gives up if that one is gone, beaten or protected, or belongs to no enemy. If the other
 * one has moved on, the pursuit continues.
 */
function attackOrGiveUp(server: GameServer, march: March, other: March | undefined, now: number): void {
  const isProtected = !!other && other.coverUntil > now;
  const canAttack = other && !isProtected && areEnemies(march, other) && healthOf(other) > 0;
  if (!canAttack) {
    giveUpMarch(server, march, now);
    return;
  }
  const isInReach = !march.follows || distanceBetween(placeAt(march, now), placeAt(other, now)) <= FIGHT_DISTANCE;
  const attack = rulesOf(other).caught ?? fight;
  if (isInReach) attack(server, march, other, now);
  else if (!chase(server, march, other, now)) giveUpMarch(server, march, now);
}

/** Whether a march may attack another one: a cart of any other player, a team of another server or side. */
export function areEnemies(march: March, other: March): boolean {
  if (other.cart) return march.leader.uid !== other.leader.uid;
  const isKingWar = march.map !== TREASURE;
  return isKingWar ? march.leader.side !== other.leader.side : march.leader.server !== other.leader.server;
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

/** Takes the plot (a map cell that a server can own) at the target. The player pays flags only if he gets the plot. */
function takePlot(server: GameServer, march: March, now: number): void {
  const owner = groupOwner(server, march);
  const hasFlags = !owner || canPay(owner, plotFlags());
  const won = hasFlags && occupy(server, march);
  if (won && owner) changePlayer(server, owner, (context) => pay(context, plotFlags()));
  const kind = hasFlags ? FightKind.PLOT : FightKind.NO_FLAG;
  showFight(server, march, now, { kind, won, against: '' }, Next.GO_HOME);
}

/** A march stays on an empty cell, openly or in ambush. */
function stayOnCell(server: GameServer, march: March, now: number): void {
  const { x, y } = march.target;
  const status = march.errand === Errand.AMBUSH ? Status.AMBUSHES : Status.STATIONED;
  // Players recall their teams themselves. Teams of computer players leave after `SECONDS_OF_STAY`.
  const until = march.group ? 0 : now + SECONDS_OF_STAY;
  saveMarch(server, march, { status, at: cellCentre(x, y), way: [], since: now, until, fight: null });
}

/** Marches in ambush attack enemies who come near, except where fights are forbidden. */
export function springAmbushes(server: GameServer, isPeaceful: (place: Point) => boolean): void {
  const { now } = server;
  const marches = Object.values(marchesOn(server));
  const inAmbush = marches.filter(({ status }) => status === Status.AMBUSHES);
  if (!inAmbush.length) return;
  for (const march of marches) {
    const isProtected = march.coverUntil > now || march.cart || march.beast;
    if (march.status !== Status.MOVES || isProtected) continue;
    const place = placeAt(march, now);
    const attacker = inAmbush.find((hidden) => areEnemies(hidden, march) && seesFromAmbush(hidden, place));
    if (attacker && !isPeaceful(place)) fight(server, attacker, march, now, FightKind.FROM_AMBUSH);
  }
}

// Gathering and searching at a site

/** A march begins to gather at the site that it has reached. `storeGathered` ends this. */
function gather(server: GameServer, march: March, site: Site, now: number): void {
  // The chests of a treasure can be gathered only some time after they have appeared.
  const isOpen = (site.from ?? 0) <= now;
  if (!isOpen) {
    turnBack(server, march, now);
    return;
  }

  // Limited by the load of the march, by the site and, for food, by the player's limit of the day.
  const owner = groupOwner(server, march);
  const isFood = contentsOf(site.id).item === FOOD;
  const mostFood = owner && isFood ? foodRoom(server, owner) : Infinity;
  const amount = Math.min(march.load - carriedResources(march), site.left, mostFood);
  if (amount < 1) {
    turnBack(server, march, now);
    return;
  }

  march.fight = null;
  const group = owner && groupsOf(owner).all[march.group];
  // `march.rate` may still be that of a ruin that a player's team has searched. Computer players search no ruins.
  const unitsPerSecond = group ? gatheringRateOf(owner, group) : march.rate;
  collect(server, march, now, amount / unitsPerSecond, unitsPerSecond);
}

/** How much silver, food, wood, stone and iron a march carries. Other goods do not fill its load. */
export function carriedResources(march: March): number {
  return parseRewards(march.goods)
    .filter(({ id }) => id >= SILVER && id <= IRON)
    .reduce((sum, { count }) => sum + count, 0);
}

/** Lets a march gather or search at its target for `seconds`. Clients show how the gathered units increase meanwhile. */
function collect(server: GameServer, march: March, now: number, seconds: number, unitsPerSecond: number): void {
  const { x, y } = march.target;
  saveMarch(server, march, {
    status: Status.COLLECTS,
    rate: unitsPerSecond,
    at: cellCentre(x, y),
    way: [],
    since: now,
    until: now + seconds,
  });
}

/**
 * Moves what the march has gathered so far from the site to `goods`. Called when the march leaves the site, or when its
 * gathering is interrupted. Does nothing for a march that does not gather.
 */
export function storeGathered(server: GameServer, march: March, now: number): void {
  const { map, status, target, leader } = march;
  const site = map === TREASURE && status === Status.COLLECTS ? siteAt(server, target) : undefined;
  if (!site || siteKindOf(site) !== SiteKind.RESOURCE) return;

  const isLoadFull = now >= march.until;
  const seconds = Math.min(now, march.until) - march.since;
  const unitsGathered = Math.floor((seconds + CLOCK_ERROR) * march.rate);
  // The last part of a unit at the site counts as a whole one.
  const amount = Math.min(unitsGathered, Math.ceil(site.left));
  if (amount <= 0) return;
  march.since = now;
  const { item } = contentsOf(site.id);
  const gathered = `${ITEM}:${item}:${amount}`;
  addGoods(march, gathered);
  const owner = groupOwner(server, march);
  if (owner && item === FOOD) countFood(server, owner, amount);

  // In a season, what players gather counts for their server. A march that is recalled early adds its gathering time, but
  // no full load.
  const loads = isLoadFull ? 1 : 0;
  countSeasonWork(server, leader.uid, Work.GATHERING, loads, {
    [`${Detail.LOADS}_${item}`]: loads,
    [`${Detail.LOADS_OF_LEVEL}_${item}_${siteRow(site).lv}`]: loads,
    [`${Detail.TIME_GATHERING}_${item}`]: Math.floor(seconds),
  });

  const key = cellKey(target.x, target.y);
  const left = site.left - amount;
  if (left < 1) removeSite(server, key);
  else changeSite(server, key, { left });
  sendSite(server, key);

  // All players can read who has taken at least half of what was in one of the king's chests.
  const hasTakenHalf = amount >= Math.floor(left);
  if (isKingsChest(site) && hasTakenHalf) logFind(server, leader.name, gathered);
}

/** Adds rewards to what a march brings home. */
function addGoods(march: March, goods: string): void {
  march.goods = mergeRewards([march.goods, goods].filter(Boolean));
}

/** A march searches the ruin or opens the coffer at its target. Each player can do so once. */
function search(server: GameServer, march: March, site: Site, now: number): void {
  const { uid } = march.leader;
  const hasSearched = site.opened.includes(uid);
  if (hasSearched) {
    turnBack(server, march, now);
    return;
  }
  const isEmpty = site.opened.length >= openersOf(site);
  if (isEmpty) {
    // `giveUpMarch`, unlike `turnBack`, shows the player that his march has failed, because others were faster.
    giveUpMarch(server, march, now);
    return;
  }

  const key = cellKey(march.target.x, march.target.y);
  const finds = dropOf(site);
  addGoods(march, finds);
  const opened = [...site.opened, uid];
  changeSite(server, key, { opened });
  countSeasonWork(server, uid, Work.TREASURE);
  // Coffers stay until midnight, ruins disappear with their last search.
  if (site.isCoffer) sendCoffers(server);
  else if (opened.length >= openersOf(site)) removeSite(server, key);
  sendSite(server, key);

  // Clients show the search like the gathering of a single unit.
  collect(server, march, now, SEARCH_SECONDS, 1 / SEARCH_SECONDS);
  showSpoils(server, march, finds);
}

// Fights with monsters

/** A strike at a legendary hero counts for the hunt even if he survives. The team returns home wounded. */
function strikeAtLegend(server: GameServer, march: March, now: number): void {
  const reward = strikeLegend(server, march, strengthOf(march) * luck(), now);
  addGoods(march, reward);
  hurt(server, march, LOSS_AGAINST_LEGEND);
  // Clients show the hero until the end of the fight, even if this strike has defeated him.
  const isBeaten = !siteAt(server, march.target);
  sendSite(server, cellKey(march.target.x, march.target.y), isBeaten ? now + FIGHT_SECONDS : 0);
  showFight(server, march, now, { kind: FightKind.MONSTER, won: true, against: '' }, Next.GO_HOME);
  showSpoils(server, march, reward);
}

/** A march fights the monster at its target. The stronger one wins. */
function hunt(server: GameServer, march: March, site: Site, now: number): void {
  // The stamina for this hunt is spent: nothing is given back any more.
  march.stamina = 0;
  const { leader, target } = march;
  const { quarry } = site;
  const key = cellKey(target.x, target.y);
  const teamStrength = strengthOf(march) * luck();
  const monsterStrength = (strengthOfSite(site) * site.health) / FULL_HEALTH;
  const won = teamStrength >= monsterStrength;
  const healthLost = won ? (LARGEST_LOSS_OF_WINNER * monsterStrength) / teamStrength : ALL_HEALTH;
  const booty = won ? bootyOf(server, march, site) : '';
  hurt(server, march, healthLost);

  if (won) {
    addGoods(march, booty);
    removeSite(server, key);
    countHunt(server, march, site);
  } else {
    // The monster keeps its wounds for the next team, but survives them.
    const health = Math.floor(site.health * (1 - teamStrength / monsterStrength));
    changeSite(server, key, { health: Math.max(1, health) });
  }
  if (quarry) {
    // Another player has tracked down the monster, and this one has helped him in vain.
    if (!won && leader.uid !== quarry.finder) quarry.helpers.push(leader.uid);
    sendQuarryResult(server, quarry, won);
  }

  sendSite(server, key, now + FIGHT_SECONDS);
  showFight(server, march, now, { kind: FightKind.MONSTER, won, against: '' }, Next.GO_HOME);
  if (won) showSpoils(server, march, booty);
}

/** The reward for a beaten monster. For monsters that other players have tracked down, it is limited each day. */
function bootyOf(server: GameServer, march: March, site: Site): string {
  const owner = groupOwner(server, march);
  return site.quarry && owner ? takeBounty(owner, site.quarry, server.now) : dropOf(site);
}

/** Counts a beaten monster for the season, for the player's highest level and for his killed soldiers. */
function countHunt(server: GameServer, march: March, site: Site): void {
  const { uid } = march.leader;
  const { lv: level } = siteRow(site);
  const owner = groupOwner(server, march);
  // The row of a tracked monster does not have its real level.
  if (owner && !site.quarry) {
    // The player may hunt monsters up to one level above the highest that he has beaten.
    const highestSoFar = attributesOf(owner)[HUNTED_LEVEL] ?? 0;
    if (level > highestSoFar)
      changePlayer(server, owner, (context) => changeAttribute(context, HUNTED_LEVEL, level - highestSoFar));
  }
  countSeasonWork(server, uid, Work.HUNT, 1, { [`${Detail.MONSTERS_OF_LEVEL}_${level}`]: 1 });
  countKilledSoldiers(server, uid);
}

/** Counts the soldiers of a team that this player has defeated. */
function countKilledSoldiers(server: GameServer, uid: number): void {
  const winner = server.playerByUid(uid);
  if (winner) changePlayer(server, winner, (context) => countKills(context, KilledIn.FIELD_MAP, SOLDIERS_OF_TEAM));
}

// Fights between marches

/** Two marches fight, and the stronger one wins. Clients of both players show the fight; then the loser returns home. */
export function fight(server: GameServer, attacker: March, defender: March, now: number, kind = FightKind.MARCH): void {
  for (const march of [attacker, defender]) storeGathered(server, march, now);

  // If one of them has pursued the other, the pursuit is over. What a march does next depends on whom it has pursued, so
  // `nextAfter` comes first.
  const attackerNext = nextAfter(attacker, defender);
  const defenderNext = nextAfter(defender, attacker);
  if (attacker.follows === defender.key) attacker.follows = '';
  if (defender.follows === attacker.key) defender.follows = '';
  if (attacker.goal === Goal.TEAM) delete attacker.goal;

  const attackerStrength = strengthOf(attacker) * luck();
  const defenderStrength = strengthOf(defender);
  const won = attackerStrength >= defenderStrength;
  const [winner, loser] = won ? [attacker, defender] : [defender, attacker];
  const winnerStrength = Math.max(attackerStrength, defenderStrength);
  const loserStrength = Math.min(attackerStrength, defenderStrength);
  // The winner loses more health the stronger his enemy was. At least 1, because both may have no strength.
  hurt(server, winner, (LARGEST_LOSS_OF_WINNER * loserStrength) / Math.max(winnerStrength, 1));
  hurt(server, loser, ALL_HEALTH);

  winner.kills++;
  countKilledSoldiers(server, winner.leader.uid);
  rulesOf(winner).beaten?.(server, loser, winner);
  if (attacker.map === TREASURE) logFight(server, attacker, defender, winner, now);

  const kindForDefender = kind === FightKind.FROM_AMBUSH ? FightKind.AMBUSHED : kind;
  showFight(server, attacker, now, { kind, won, against: defender.key }, attackerNext);
  showFight(server, defender, now, { kind: kindForDefender, won: !won, against: attacker.key }, defenderNext);
}

/** What a march does after a fight with another one. */
function nextAfter({ status, next, follows, map }: March, other: March): Next {
  const wasGoingHome = status === Status.RETURNS || (status === Status.FIGHTS && next === Next.GO_HOME);
  // On the treasure map, a march that pursued another one has no other target, so it returns home.
  const isPursuitDone = follows === other.key && map === TREASURE;
  return wasGoingHome || isPursuitDone ? Next.GO_HOME : Next.CONTINUE;
}

// Shared by all fights

/** Random factor for an attacker's strength. */
export const luck = () => 1 + LARGEST_LUCK * (2 * Math.random() - 1);

/** Strength of a march in a fight: its power, less its wounds. */
export const strengthOf = (march: March): number => (march.power * healthOf(march)) / FULL_HEALTH;

/** Value of `share` with which `hurt` leaves no health. */
export const ALL_HEALTH = 1;

/** Takes this share of their health from all heroes of a march. */
export function hurt(server: GameServer, march: March, share: number): void {
  for (const member of march.team) member.health = Math.max(0, Math.floor(member.health * (1 - share)));
  saveWounds(server, march);
}

/** Stops a march while clients show its fight. Then it continues with `next`, or returns home if it has lost. */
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

// Return home

/** Sends a march to its home cell. */
export function turnBack(server: GameServer, march: March, now: number): void {
  const target = march.homeCell;
  const home = cellCentre(target.x, target.y);
  // Speed-ups that were paid for end when the march reaches its target.
  const haste = isMoving(march) ? march.haste : 1;
  const changes = { status: Status.RETURNS, errand: Errand.GO, target, haste, stamina: 0 };
  if (!walk(server, march, home, now, changes)) rulesOf(march).comeHome(server, march, now);
}

/** Removes a march from the map and gives its goods to its owner. */
export function endMarch(server: GameServer, march: March): void {
  removeMarch(server, march);
  const owner = groupOwner(server, march);
  if (!owner) return;
  const { goods } = march;
  const group = groupsOf(owner).all[march.group];

  // What an automatic march has brought is kept until the player claims it. For other marches, this returns false.
  const areGoodsKept =
    group &&
    endAutoMarch(server, owner, group, {
      goods,
      isBeaten: !healthOf(march),
      storeSize: numberSetting(Setting.MOST_FIELD_REWARDS) * teamsAllowed(owner),
    });
  if (goods && !areGoodsKept) {
    changePlayer(server, owner, (context) => give(context, goods));
    sendMail(server, owner, {
      kind: MailKind.REPORT,
      template: RETURN_MAIL,
      title: '',
      text: rewardsInWords(goods, ' · '),
      sender: translate('Your men'),
    });
  }
  if (group) arriveHome(server, owner, group);
}
