import { Text } from '../../src/core/texts';
import { nextStep, tacticOf } from '../../src/hero/tactics/tacticRules';
import { onBonus, onTeamSkills } from '../player/bonuses';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf } from './heroes';
import { troopsOf } from '../troops/troops';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { row } from '../core/tables';
import { siteOf, isForHeroes, unitAtSite, type Tactic, tacticBonus, tacticsOf, tacticSkills } from './tactics';
import { sendHeroProps } from './heroUpdates';
import { onStrengths } from '../player/strengths';
import { troopUpdate } from './troopRecords';

// Requests for tactics, which strengthen all heroes or all troop types. A tactic has levels, stars and sites
// (positions), at which heroes or troop types serve. The table `METHOD` has both: a row for each tactic, and one for
// each of its sites.

// What tactics add

onBonus('heroes', (player) => tacticBonus(player, true));

onBonus('troops', (player) => tacticBonus(player, false));

onTeamSkills(tacticSkills);

onStrengths((player) => ({ tacticalInfo: allTactics(player).infos }));

// Tactics

on('ProtoTactical_TacticalUnlockTacticalReq', ({ tid }, context) => {
  const method = row('METHOD', tid);
  // The table also has rows for the sites of each tactic.
  const isTactic = tid === tacticOf(tid);
  need(method && isTactic && method.cost !== NOT_FOR_SALE && !tacticsOf(context.player)[tid]);
  need(isOpen(context.player, method.functionid), Text.NOT_OPEN);
  pay(context, method.cost);
  const tactic = (tacticsOf(context.player)[tid] = { tid, lv: 1, star: 0, exp: 0, sites: {} });
  return { info: tacticRecord(context.player, tactic) };
});

/** Cost of tactics that cannot be unlocked. */
const NOT_FOR_SALE = '-1';
const EXP_PER_ATTEMPT = 50;
/** Chance that an attempt gives twice the experience. */
const DOUBLE_CHANCE = 0.1;

/** One attempt to reach the next star. Surplus experience counts towards the star after it. */
on('ProtoTactical_TacticalUpgradeTacticalReq', ({ tid }, context) => {
  const tactic = tacticById(context.player, tid);
  // The next star. For a tactic that has all stars of its level, the next level, which this request does not reach.
  const next = nextStep(tactic, upgradeRow);
  need(next, Text.HIGHEST_LEVEL);
  need(next.lv === tactic.lv);
  pay(context, next.row.upCost);
  const ratio = Math.random() < DOUBLE_CHANCE ? 2 : 1;
  tactic.exp += EXP_PER_ATTEMPT * ratio;
  if (tactic.exp >= next.row.exp) {
    Object.assign(tactic, { star: next.star, exp: tactic.exp - next.row.exp });
    sendStrengthened(context, tactic);
  }
  return { info: tacticRecord(context.player, tactic), ratio };
});

/** Raises a tactic that has all its stars to the next level. */
on('ProtoTactical_TacticalUpgradeTacticalLvReq', ({ tid }, context) => {
  const tactic = tacticById(context.player, tid);
  const next = nextStep(tactic, upgradeRow);
  need(next, Text.HIGHEST_LEVEL);
  need(next.lv > tactic.lv);
  pay(context, next.row.upCost);
  tactic.lv = next.lv;
  tactic.star = next.star;
  sendStrengthened(context, tactic);
  return { info: tacticRecord(context.player, tactic) };
});

/** `nextStep` calls this to find the row of an upgrade step, with its cost and the experience that it needs. */
const upgradeRow = (key: string) => row('METHOD_ITEM', key);

// Sites of tactics

/** Unlocks a site (position) of a tactic. */
on('ProtoTactical_TacticalUnlockAssistedSiteReq', ({ id }, context) => {
  const tactic = tacticById(context.player, tacticOf(id));
  const site = row('METHOD', id);
  need(site && id !== tactic.tid && tactic.sites[id] === undefined);
  need(isOpen(context.player, site.functionid), Text.NOT_OPEN);
  pay(context, site.cost);
  tactic.sites[id] = 0;
  return { info: tacticRecord(context.player, tactic) };
});

/**
 * Puts a hero or troop type at a site (position) of a tactic. If he already serves at another site, he changes places
 * with the one whom he replaces.
 */
on('ProtoTactical_TacticalReplaceHeroReq', ({ id, heroUid }, context) => {
  const { player } = context;
  const tactic = tacticById(player, tacticOf(id));
  const uid = Number(heroUid);
  needSite(player, tactic, id, uid);
  const { [id]: replacedUid } = tactic.sites;
  const previousPlace = siteOf(player, uid);
  if (previousPlace) {
    // His old site can belong to another tactic.
    const [previousTactic, previousSite] = previousPlace;
    previousTactic.sites[previousSite] = replacedUid;
  }
  tactic.sites[id] = uid;
  sendStrengthened(context, tactic);
  context.push('ProtoTactical_TacticalGetInfoReq', allTactics(player));
});

/** Fills several sites (positions) of a tactic at once, only with heroes or troop types that serve nowhere yet. */
on('ProtoTactical_TacticalReplaceAllHeroReq', ({ tid, heroInfos }, context) => {
  const { player } = context;
  const tactic = tacticById(player, tid);
  const posts = Object.entries(heroInfos).map(([site, uid]) => ({ site: Number(site), uid: Number(uid) }));
  for (const { site, uid } of posts) {
    needSite(player, tactic, site, uid);
    need(!siteOf(player, uid));
  }
  const isEachUsedOnce = new Set(posts.map(({ uid }) => uid)).size === posts.length;
  need(isEachUsedOnce);
  for (const { site, uid } of posts) tactic.sites[site] = uid;
  sendStrengthened(context, tactic);
  return { info: tacticRecord(player, tactic) };
});

/** Refuses if the site is locked, or if no hero or troop type of the player has this uid. 0 leaves the site empty. */
function needSite(player: Player, tactic: Tactic, site: number, uid: number): void {
  need(tactic.sites[site] !== undefined && (!uid || unitAtSite(player, tactic.tid, uid)));
}

function tacticById(player: Player, tid: number): Tactic {
  const tactic = tacticsOf(player)[tid];
  need(tactic);
  return tactic;
}

// Messages to the client

on('ProtoTactical_TacticalGetInfoReq', (_request, { player }) => allTactics(player));

function allTactics(player: Player) {
  return { infos: Object.values(tacticsOf(player)).map((tactic) => tacticRecord(player, tactic)) };
}

/** A tactic for the client, with the hero or troop type who serves at each of its sites. */
function tacticRecord(player: Player, { tid, lv, star, exp, sites }: Tactic) {
  return {
    tid,
    lv,
    star,
    exp,
    siteInfos: Object.fromEntries(
      Object.entries(sites).map(([site, uid]) => [site, unitAtSite(player, tid, uid) ?? { uid: 0 }]),
    ),
  };
}

/** Sends all heroes, or all troop types, whose attributes the tactic raises. */
function sendStrengthened(context: Context, tactic: Tactic): void {
  const { player } = context;
  if (isForHeroes(tactic.tid)) {
    sendHeroProps(context, Object.values(heroesOf(player)));
    return;
  }
  const troopIds = Object.values(troopsOf(player)).map(({ id }) => id);
  context.push('ProtoBarracks_BarracksUpdateSoldierReq', troopUpdate(player, troopIds));
}
