import { setMarchRules } from './marchRules';
import { TREASURE } from './land';
import { cellCentre, cellKey } from '../../src/fieldmap/grid';
import { Setting } from '../../src/core/settings';
import { FightKind } from '../../src/fieldmap/rules';
import { Detail } from '../../src/pvp/seasonRules';
import { attributesOf, changeAttribute, FOOD, SILVER } from '../player/attributes';
import { endAutoMarch } from '../cities/autoRuns';
import type { GameServer } from '../core/GameServer';
import { hasResearched } from '../home/city';
import { arriveHome, groupsOf } from '../troops/groups';
import { changePlayer } from '../core/reach';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { canPay, give, rewardsInWords, pay, parseRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { Work, countSeasonWork } from '../season/rivalry';
import { strikeLegend } from './legends';
import { sendCoffers } from './coffers';
import { foodRoom } from './foodLimit';
import { Errand, healthOf, type March, Next, Status, FULL_HEALTH } from './March';
import { groupOwner } from './marches';
import { removeMarch, saveMarch, showSpoils, sendSite } from './marchUpdates';
import { isReservedForOthers, takeBounty, sendQuarryResult } from './quarries';
import {
  changeSite,
  SiteKind,
  siteKindOf,
  openersOf,
  removeSite,
  siteRow,
  type Site,
  siteAt,
  strengthOfSite,
  contentsOf,
} from './sites';
import { dropOf } from './siteDrops';
import { gatheringRateOf, teamsAllowed } from './marchTeams';
import { occupy, plotFlags } from './plots';
import { translate } from '../core/translation';
import { addGoods } from './gathering';
import { turnBack, giveUpMarch } from './marchWays';
import {
  FIGHT_SECONDS,
  LARGEST_LOSS_OF_WINNER,
  luck,
  strengthOf,
  ALL_HEALTH,
  hurt,
  showFight,
  countKilledSoldiers,
} from './marchFights';
import { meetOthers } from './encounters';

// What marches do on the treasure map: they gather at sites, search ruins, hunt monsters, take plots, or stay on a
// cell.

setMarchRules(TREASURE, { arrive: arriveOnLand, comeHome: endMarch, finish: turnBack });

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

/** Seconds that a computer player's team stays on a cell or in ambush. */
const SECONDS_OF_STAY = 2400;

/** A march stays on an empty cell, openly or in ambush. */
function stayOnCell(server: GameServer, march: March, now: number): void {
  const { x, y } = march.target;
  const status = march.errand === Errand.AMBUSH ? Status.AMBUSHES : Status.STATIONED;
  // Players recall their teams themselves. Teams of computer players leave after `SECONDS_OF_STAY`.
  const until = march.group ? 0 : now + SECONDS_OF_STAY;
  saveMarch(server, march, { status, at: cellCentre(x, y), way: [], since: now, until, fight: null });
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

/** Item id. The ids from `SILVER` to `IRON` are those of the resources. */
const IRON = 10006;

/** How much silver, food, wood, stone and iron a march carries. Other goods do not fill its load. */
function carriedResources(march: March): number {
  return parseRewards(march.goods)
    .filter(({ id }) => id >= SILVER && id <= IRON)
    .reduce((sum, { count }) => sum + count, 0);
}

const SEARCH_SECONDS = 20;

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

// Fights with monsters

/** Share of its health that a team loses when it strikes a legendary hero. */
const LOSS_AGAINST_LEGEND = 0.5;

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

/** Id of the player's attribute with the highest level of a field monster that he has beaten. */
export const HUNTED_LEVEL = 20194;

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

// Return home

/** Mail template that lists what a march has brought home. */
const RETURN_MAIL = 1003;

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
