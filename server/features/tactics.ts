/*
 * Lets a player unlock tactics, open their sites, raise them by paid attempts and put heroes or
 * troops on the sites. Handlers fetch a tactic with `tacticById` and change the saved object in
 * place; `record` turns it into what clients receive. A site must be opened before `checkPlace`
 * lets anyone stand on it, and `place` takes a uid off its former site in any of the player's
 * tactics.
 */
import { nextStep, type Step, tacticOf } from '../../src/hero/tacticRules';
import type { Context } from '../Context';
import { on } from '../handlers';
import { heroes, troopId, troops } from '../heroes';
import type { Player } from '../Player';
import { need } from '../Refusal';
import { owned, pay } from '../rewards';
import { row } from '../tables';

/** A tactic that the player has unlocked: per open site the uid of who stands there, 0 for nobody. */
interface Tactic extends Step {
  exp: number;
  /**
   * A site that is not open has no key, so `undefined` means closed and 0 means open but empty.
   */
  sites: Record<string, number>;
}

const TOP = 209017;
const HEROES = 1;
const EXP_PER_ATTEMPT = 50;
/** Of ten attempts one counts twice. */
const LUCKY = 0.1;
const stepOf = (key: string) => row('METHOD_ITEM', key);

function tactics(player: Player): Record<string, Tactic> {
  return player.slice('tactics', () => ({}));
}

function tacticById(player: Player, tid: number): Tactic {
  const tactic = tactics(player)[tid];
  need(tactic, 3);
  return tactic;
}

/**
 * Heroes are looked up only for tactics of type `HEROES`. A uid found neither there nor among the
 * troops yields uid 0, on which `checkPlace` relies to refuse it.
 */
function occupant(player: Player, tid: number, uid: number) {
  const hero = Number(row('METHOD', tid)?.type) === HEROES ? heroes(player)[uid] : undefined;
  if (hero) return { uid, star: hero.star, lv: hero.level, rank: hero.rank, id: hero.id };
  const troop = uid ? troops(player)[troopId(player, uid)] : undefined;
  return troop ? { uid, star: troop.star, lv: troop.level, id: troop.id } : { uid: 0 };
}

function record(player: Player, { tid, lv, star, exp, sites }: Tactic) {
  return { tid, lv, star, exp, siteInfos: Object.fromEntries(Object.entries(sites).map(([site, uid]) => [site, occupant(player, tid, uid)])) };
}

function all(player: Player) {
  return { infos: Object.values(tactics(player)).map((tactic) => record(player, tactic)) };
}

on('ProtoTactical_TacticalGetInfoReq', (_request, { player }) => all(player));

on('ProtoTactical_TacticalUnlockTacticalReq', ({ tid }, context) => {
  const method = row('METHOD', tid);
  // A tactic's own id is one that `tacticOf` returns unchanged; ids of sites fail here. A cost of
  // '-1' bars unlocking, and a second unlock would overwrite the progress.
  need(method && tid === tacticOf(tid) && method.cost !== '-1' && !tactics(context.player)[tid], 3);
  pay(context, method.cost);
  const tactic = (tactics(context.player)[tid] = { tid, lv: 1, star: 0, exp: 0, sites: {} });
  return { info: record(context.player, tactic) };
});

on('ProtoTactical_TacticalUnlockAssistedSiteReq', ({ id }, context) => {
  const tactic = tacticById(context.player, tacticOf(id));
  const site = row('METHOD', id);
  need(site && id !== tactic.tid && tactic.sites[id] === undefined, 3);
  pay(context, site.cost);
  tactic.sites[id] = 0;
  return { info: record(context.player, tactic) };
});

/** One attempt towards the next star or level. */
function attempt(context: Context, tactic: Tactic): number {
  const next = nextStep(tactic, stepOf);
  need(next, TOP);
  pay(context, next.row.upCost);
  const ratio = Math.random() < LUCKY ? 2 : 1;
  tactic.exp += EXP_PER_ATTEMPT * ratio;
  // Experience beyond the step carries over: 80 + 50 against a step of 100 leaves 30. One attempt
  // takes at most one step, even if the rest would suffice for another.
  if (tactic.exp >= Number(next.row.exp)) Object.assign(tactic, { lv: next.lv, star: next.star, exp: tactic.exp - Number(next.row.exp) });
  return ratio;
}

on('ProtoTactical_TacticalUpgradeTacticalReq', ({ tid }, context) => {
  const tactic = tacticById(context.player, tid);
  const ratio = attempt(context, tactic);
  return { info: record(context.player, tactic), ratio };
});

/** Attempts until the next step, or until nothing is left to pay them. */
on('ProtoTactical_TacticalUpgradeTacticalLvReq', ({ tid }, context) => {
  const tactic = tacticById(context.player, tid);
  const { lv, star } = tactic;
  const affordable = () => {
    const [, id, count] = (nextStep(tactic, stepOf)?.row.upCost ?? '').split(':').map(Number);
    return owned(context.player, id) >= count;
  };
  // The first attempt runs unchecked, so `need` and `pay` deal with a tactic at the top or a
  // missing cost. Later attempts are checked beforehand, and the loop ends with a normal reply.
  do attempt(context, tactic);
  while (tactic.lv === lv && tactic.star === star && affordable());
  return { info: record(context.player, tactic) };
});

function checkPlace(player: Player, tactic: Tactic, site: number, uid: number): void {
  need(tactic.sites[site] !== undefined && (!uid || occupant(player, tactic.tid, uid).uid), 3);
}

/** Whoever takes a site leaves the one where he stood. */
function place(player: Player, tactic: Tactic, site: number, uid: number): void {
  // Uid 0 is skipped because it only marks empty sites. The new site is set after the loop, since
  // the loop also clears that one if the uid already stands there.
  for (const other of Object.values(tactics(player))) for (const [id, held] of Object.entries(other.sites)) if (uid && held === uid) other.sites[id] = 0;
  tactic.sites[site] = uid;
}

on('ProtoTactical_TacticalReplaceHeroReq', ({ id, heroUid }, context) => {
  const tactic = tacticById(context.player, tacticOf(id));
  checkPlace(context.player, tactic, id, Number(heroUid));
  place(context.player, tactic, id, Number(heroUid));
  context.push('ProtoTactical_TacticalGetInfoReq', all(context.player));
});

on('ProtoTactical_TacticalReplaceAllHeroReq', ({ tid, heroInfos }, context) => {
  const tactic = tacticById(context.player, tid);
  const places = Object.entries(heroInfos).map(([site, uid]) => [Number(site), Number(uid)]);
  // All places are checked before the first one changes, so one bad pair leaves the sites as they
  // were. If a uid is named twice, the later site keeps it.
  for (const [site, uid] of places) checkPlace(context.player, tactic, site, uid);
  for (const [site, uid] of places) place(context.player, tactic, site, uid);
  return { info: record(context.player, tactic) };
});
