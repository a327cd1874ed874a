import { readProps } from '../../src/core/readProps';
import { meets, readCondition } from '../../src/hero/teams/banRules';
import { dutyPercent, grantFactor, type Step, stepKey } from '../../src/hero/tactics/tacticRules';
import { judgeHero, judgeTroop } from '../battle/bans';
import { heroesOf, troopId, troopsOf } from './heroes';
import type { Player } from '../core/Player';
import { row } from '../core/tables';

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

/** The player's hero with this uid, or his troop type if the tactic strengthens troops. */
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
 * Attribute bonuses of a tactic's sites (positions). They depend on the stars of the heroes or troop types there, and
 * on the conditions that these meet.
 */
function siteBonuses(player: Player, tactic: Tactic): string[] {
  const ofHeroes = isForHeroes(tactic.tid);
  const addition = row('METHOD_ITEM', stepKey(tactic))?.addition ?? 0;
  return Object.entries(tactic.sites).flatMap(([site, uid]) => {
    const method = row('METHOD', site);
    const served = unitAtSite(player, tactic.tid, uid);
    if (!method || !served) return [];
    const unit = ofHeroes ? judgeHero(heroesOf(player)[uid]) : judgeTroop(troopsOf(player)[served.id]);
    const met = ([1, 2, 3] as const).filter((slot) => meets(unit, readCondition(method[`ban${slot}`])));
    const stars = row(ofHeroes ? 'HEROSTAR' : 'ARMYSTAR', served.star)?.Method ?? 0;
    const factor = grantFactor(
      dutyPercent(
        stars,
        met.reduce((sum, slot) => sum + method[`ban_addition${slot}`], 0),
      ),
      addition,
    );
    return readProps(method.prop).map(({ key, share, flat, kind = '' }) =>
      [key, share, Math.floor(flat * factor), kind].join('_'),
    );
  });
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
      row('METHOD', tactic.tid)!.skill,
      row('METHOD_ITEM', stepKey(tactic))!.skilllv,
    ]),
  );
}
