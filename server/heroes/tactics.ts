import { readProps } from '../../src/core/readProps';
import { meets } from '../../src/hero/teams/banRules';
import { readCondition } from '../../src/hero/teams/readRules';
import { sitePercent, grantFactor, type Step, stepKey } from '../../src/hero/tactics/tacticRules';
import { judgeHero, judgeTroop } from '../battle/bans';
import { heroesOf } from './heroes';
import { troopId, troopsOf } from '../troops/troops';
import type { Player } from '../core/Player';
import { existingRow, row, type Row } from '../core/tables';

// Tactics: formations with sites (positions) in which heroes or troop types serve. They strengthen all others, the more
// the better they suit their sites.

/**
 * A tactic that the player has unlocked. `sites` are its positions for heroes or troop types: each holds the uid of the
 * one who serves there, 0 for none.
 */
export interface Tactic extends Step {
  exp: number;
  sites: Record<string, number>;
}

const FOR_HEROES = 1;

export function tacticsOf(player: Player): Record<string, Tactic> {
  return player.slice('tactics', () => ({}));
}

export function isForHeroes(tid: number): boolean {
  return Number(row('METHOD', tid)?.type) === FOR_HEROES;
}

/** What the client shows of the hero with this uid, or of the troop type if the tactic strengthens troops. */
export function unitAtSite(player: Player, tid: number, uid: number) {
  if (isForHeroes(tid)) {
    const hero = heroesOf(player)[uid];
    return hero ? { uid, star: hero.star, lv: hero.level, rank: hero.rank, id: hero.id } : undefined;
  }
  const troop = uid ? troopsOf(player)[troopId(player, uid)] : undefined;
  return troop ? { uid, star: troop.star, lv: troop.level, rank: 1, id: troop.id } : undefined;
}

/** The tactic and site where a hero or troop type serves. */
export function siteOf(player: Player, uid: number): [Tactic, site: string] | undefined {
  for (const tactic of Object.values(tacticsOf(player))) {
    for (const [site, servingUid] of Object.entries(tactic.sites)) if (uid && servingUid === uid) return [tactic, site];
  }
  return undefined;
}

/**
 * Attribute bonuses of a tactic's sites (positions). Each site with a hero or troop type gives its attributes, and more
 * of them the better this unit suits the site.
 */
function siteBonuses(player: Player, tactic: Tactic): string[] {
  const levelBonus = row('METHOD_ITEM', stepKey(tactic))?.addition ?? 0;
  return Object.entries(tactic.sites).flatMap(([site, uid]) => {
    const siteRow = row('METHOD', site);
    const unit = unitAtSite(player, tactic.tid, uid);
    if (!siteRow || !unit) return [];
    const percent = suitability(player, tactic, siteRow, unit);
    return multiplyAmounts(siteRow.prop, grantFactor(percent, levelBonus));
  });
}

/** Multiplies the fixed amounts in attribute texts "attribute_share_amount_kind,…". */
const multiplyAmounts = (props: Row<'METHOD'>['prop'], factor: number): string[] =>
  readProps(props).map(({ key, share, flat, kind = '' }) => [key, share, Math.floor(flat * factor), kind].join('_'));

/**
 * How well a hero or troop type suits a site, in percent: 100 without any bonus. His stars bring more, and so does each
 * of the site's three conditions that he meets.
 */
function suitability(
  player: Player,
  { tid }: Tactic,
  site: Row<'METHOD'>,
  { uid, id, star }: { uid: number; id: number; star: number },
): number {
  const isHero = isForHeroes(tid);
  // Heroes are stored by uid, troop types by id.
  const unit = isHero ? judgeHero(heroesOf(player)[uid]) : judgeTroop(troopsOf(player)[id]);
  // The columns `ban1` to `ban3` have the conditions, `ban_addition1` to `ban_addition3` their bonuses.
  const metConditions = ([1, 2, 3] as const).filter((i) => meets(unit, readCondition(site[`ban${i}`])));
  const conditionBonus = metConditions.reduce((sum, i) => sum + site[`ban_addition${i}`], 0);
  const starBonus = row(isHero ? 'HEROSTAR' : 'ARMYSTAR', star)?.Method ?? 0;
  return sitePercent(starBonus, conditionBonus);
}

/** Bonuses of all tactics, for heroes or for troops. */
export function tacticBonus(player: Player, forHeroes: boolean): string {
  return Object.values(tacticsOf(player))
    .filter(({ tid }) => isForHeroes(tid) === forHeroes)
    .flatMap((tactic) => siteBonuses(player, tactic))
    .join(',');
}

/** Skill levels of the player's tactics, by skill id. */
export function tacticSkills(player: Player): Record<string, number> {
  return Object.fromEntries(
    Object.values(tacticsOf(player)).map((tactic) => [
      existingRow('METHOD', tactic.tid).skill,
      existingRow('METHOD_ITEM', stepKey(tactic)).skilllv,
    ]),
  );
}
