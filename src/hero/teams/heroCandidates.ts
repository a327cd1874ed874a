import { BanLogic } from './BanLogic';
import { HeroData } from '../heroes/HeroData';
import { HeroDataClass } from '../heroes/HeroDataClass';
import { BARRED, EXCLUDED, FREE, HeroTeam_Hero } from './HeroTeam_Hero';

/**
 * The player's heroes as candidates for a team. `ban`: which heroes the battle allows, in the form that `BanLogic`
 * reads. `excluded`: uids of heroes who are used elsewhere. Without `keepExcluded`, the result lacks these heroes.
 */
export function heroCandidates(
  ban = '',
  excluded: readonly string[] | null = null,
  keepExcluded = true,
): HeroTeam_Hero[] {
  const heroes = ban ? new BanLogic(ban).parseAllowHero(HeroData.getHero()) : HeroData.getHero();
  const forbiddenTypeOf = (hero: HeroDataClass) => {
    if (hero.isForbidden) return BARRED;
    return excluded?.includes(String(hero.uid)) ? EXCLUDED : FREE;
  };
  return Object.values(heroes)
    .map((hero) => Object.assign(new HeroTeam_Hero(hero), { nForbiddenType: forbiddenTypeOf(hero) }))
    .filter((candidate) => keepExcluded || candidate.nForbiddenType !== EXCLUDED);
}
