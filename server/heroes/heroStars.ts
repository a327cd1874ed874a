import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { qualityStar } from '../../src/hero/heroes/rules';
import { on } from '../core/handlers';
import { heroesOf, qualityOf, type Hero, skillStars, HIGHEST_STAR } from './heroes';
import { openReachedSkills } from './heroSkills';
import type { Player } from '../core/Player';
import { learnsByTraining } from '../player/profile';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { existingRow, row, setting } from '../core/tables';
import { siteOf } from './tactics';
import { heroOf, sendHeroProps, sendHeroRecords } from './heroUpdates';
import { byQuality, soulCost } from './heroCosts';
import { paidForSkills } from './skillLevels';
import { columnText } from '../../src/core/columnText';

// Stars and quality of a hero. Some stars open skills.

const HIGHEST_QUALITY = 6;

on('ProtoHero_HeroUpStarReq', ({ heroUid, star }, context) => {
  const hero = heroOf(context.player, heroUid);
  need(hero.star < HIGHEST_STAR, Text.HIGHEST_LEVEL);
  need(star === hero.star + 1);
  const nextStar = row('HEROSTAR', star);
  const souls = soulCost(context.player, hero.id, byQuality(nextStar?.count, hero.id));
  const silver = columnText(nextStar, `cost${row('HERO', hero.id)?.potential}`);
  pay(context, [souls, silver].filter(Boolean).join(','));
  hero.star = star;
  const openedSkills = learnsByTraining(context.player) ? NO_SKILL : skillsOpenedAt(hero, star);
  openReachedSkills(context.player, hero);
  sendHeroProps(context, heroesAffectedBy(context.player, hero));
  return { heroUid, star, ...openedSkills };
});

on('ProtoHero_HeroUpgradeQualityReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  const quality = qualityOf(hero);
  need(quality < HIGHEST_QUALITY, Text.HIGHEST_LEVEL);
  need(hero.star >= qualityStar(setting(Setting.QUALITY_STARS), quality));
  const { potential: firstQuality, qualityupcost } = existingRow('HERO', hero.id);
  pay(context, qualityupcost.split('|')[quality - firstQuality]);
  // Worlds of older versions have not saved what the skills cost. Compute that now, because the prices rise with the
  // new quality.
  paidForSkills(hero);
  hero.quality = quality + 1;
  sendHeroRecords(context, heroesAffectedBy(context.player, hero));
  return { heroUid };
});

/**
 * Heroes whose attributes depend on this hero's stars and quality: all heroes while he serves in a tactic, otherwise
 * himself.
 */
const heroesAffectedBy = (player: Player, hero: Hero): Hero[] =>
  siteOf(player, hero.uid) ? Object.values(heroesOf(player)) : [hero];

export const NO_SKILL = { openSkill: 0, openSkillS: 0 };

/** Places, counted from 1, of the skills that open at this star or rank; 0 for none. */
export function skillsOpenedAt(hero: Hero, reached: number): typeof NO_SKILL {
  const [openSkill = 0, openSkillS = 0] = skillStars(hero.id).map((steps) => steps.indexOf(reached) + 1);
  return { openSkill, openSkillS };
}
