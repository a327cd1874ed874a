import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { beastProps, starItemsNeeded } from '../../src/court/beastRules';
import { splitList } from '../../src/core/splitList';
import { onBonus, onLordUnit } from '../player/bonuses';
import type { Context } from '../core/Context';
import { isOpen, opensWith } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { countInBag, pay, withStandIn } from '../player/rewards';
import { existingRow, row, setting, table } from '../core/tables';
import { beastsOf, beastSkills } from './ownBeasts';
import { Setting } from '../../src/core/settings';
import { sendHeroProps } from '../heroes/heroUpdates';
import { onStrengths } from '../player/strengths';

// God beasts strengthen all heroes of a player, and the ridden one helps in battle. All beasts of a player share a
// tier, which he raises with experience, and the levels of their skills. Each beast has its own stars.

opensWith(
  [
    FunctionManageIdx.TEMPLE_GODBEAST,
    FunctionManageIdx.TEMPLE_GODBEAST_STAR,
    FunctionManageIdx.INSTANCE_WJSL,
    FunctionManageIdx.INSTANCE_WJELITE,
  ],
  (player) => beastsOf(player).step > 0,
);

const updateHeroes = (context: Context) => sendHeroProps(context, Object.values(heroesOf(context.player)));

// What the beasts add

/** All heroes get the attributes of the tier, of each active beast, and of its stars. */
onBonus('heroes', (player) => {
  const { active, step, stars } = beastsOf(player);
  if (!active.length) return '';
  const props = active.flatMap((id) => {
    const beast = row('HORSE', id);
    return beast ? [beastProps(beast, starRows(), stars[id] ?? 0), beast.rareprop ?? ''] : [];
  });
  return [row('HORSELV', step)?.prop ?? '', ...props].filter(Boolean).join(',');
});

const starRows = () => [...table('HORSESTAR').values()];

onStrengths((player) => {
  const { active, ridden, step, skills, stars } = beastsOf(player);
  if (!ridden) return {};
  return {
    mountInfo: {
      mountIndex: step,
      mountSkLvList: skills,
      allMountStar: stars,
      allActMountId: active,
      selMountId: ridden,
    },
  };
});

/** The ridden beast fights with its own skills and with those of its stars. */
onLordUnit(BattleConfig.UNIT_TYPE_MOUNT, (player) => {
  const { ridden, step, skills, stars } = beastsOf(player);
  if (!ridden) return null;
  const beast = existingRow('HORSE', ridden);
  const star = stars[ridden] ?? 0;
  const learned = beastSkills(ridden).flatMap((id, i): [number, number][] => (skills[i] ? [[id, skills[i]]] : []));
  // "stars:replaced skill:skill,…": the skills that the beast learns with its stars. A later one can replace an earlier.
  const skillsOfStars = splitList(beast.extraskill)
    .map((entry) => entry.split(':').map(Number))
    .filter(([neededStars]) => neededStars <= star);
  const replacedSkills = new Set(skillsOfStars.map(([, replaced]) => replaced));
  for (const [, , id] of skillsOfStars) if (!replacedSkills.has(id)) learned.push([id, star + 1]);
  return { idStr: String(ridden), skills: Object.fromEntries(learned), intMap: { lv: 1, lvId: step, pt: beast.pt } };
});

// Requests

/** Activates a beast. The player rides his first one at once. */
on('ProtoPlayer_PlayerActiveMountReq', ({ mountId }, context) => {
  const beasts = beastsOf(context.player);
  const beast = row('HORSE', mountId);
  need(beast && isOpen(context.player, FunctionManageIdx.TEMPLE_GODBEAST) && !beasts.active.includes(mountId));
  pay(context, beast.assembleItem);
  beasts.active.push(mountId);
  if (!beasts.ridden) beasts.ridden = mountId;
  if (!beasts.step) beasts.step = 1;
  beasts.skills = skillsOfTier(context.player);
  updateHeroes(context);
  context.push('ProtoPlayer_PlayerMountUpSkillReq', { mountSkLv: beasts.skills });
  context.push('ProtoPlayer_PlayerMountUpRankReq', { mountIndex: beasts.step, mountExp: beasts.exp });
  context.push('ProtoPlayer_PlayerChangeMountReq', { mountId: beasts.ridden });
  return { actMountId: beasts.active };
});

/** Levels of all skills that the current tier opens. New skills begin at level 1. */
function skillsOfTier(player: Player): number[] {
  const beasts = beastsOf(player);
  const openSkills = row('HORSELV', beasts.step)?.sknum ?? 0;
  return Array.from({ length: openSkills }, (_, i) => beasts.skills[i] || 1);
}

/** Rides another active beast. */
on('ProtoPlayer_PlayerChangeMountReq', ({ mountId }, { player }) => {
  const beasts = beastsOf(player);
  need(beasts.active.includes(mountId));
  beasts.ridden = mountId;
  return { mountId };
});

/** Experience of an ordinary attempt to reach the next tier, and of a lucky one. */
const EXPERIENCE_GAINS = [5, 10];

/** One attempt to reach the next tier: with some luck it brings twice the experience. */
on('ProtoPlayer_PlayerMountUpRankReq', (_request, context) => {
  const beasts = beastsOf(context.player);
  const tier = row('HORSELV', beasts.step);
  const nextTier = row('HORSELV', beasts.step + 1);
  need(tier && nextTier && beasts.active.length);
  pay(context, nextTier.cost);
  const isLucky = Math.random() * 10_000 < tier.showRate;
  beasts.exp += EXPERIENCE_GAINS[Number(isLucky)];
  if (beasts.exp >= nextTier.exp) {
    beasts.exp -= nextTier.exp;
    beasts.step++;
    const skills = skillsOfTier(context.player);
    if (skills.length > beasts.skills.length) {
      beasts.skills = skills;
      context.push('ProtoPlayer_PlayerMountUpSkillReq', { mountSkLv: skills });
    }
    updateHeroes(context);
  }
  return { mountIndex: beasts.step, mountExp: beasts.exp };
});

/** Raises a skill to the next level. `site` is its number, from 1. */
on('ProtoPlayer_PlayerMountUpSkillReq', ({ site, level }, context) => {
  const beasts = beastsOf(context.player);
  const next = row('HORSESKILL', level);
  need(next && beasts.skills[site - 1] >= 1 && level === beasts.skills[site - 1] + 1);
  pay(context, next.cost);
  beasts.skills[site - 1] = level;
  return { mountSkLv: beasts.skills };
});

/**
 * Raises a beast by one star, for its spirits. Universal spirits of its quality replace those that the player does not
 * have.
 */
on('ProtoPlayer_PlayerMountUpStarReq', ({ mountId }, context) => {
  const beasts = beastsOf(context.player);
  const beast = row('HORSE', mountId);
  const star = (beasts.stars[mountId] ?? 0) + 1;
  need(beast && beasts.active.includes(mountId) && isOpen(context.player, FunctionManageIdx.TEMPLE_GODBEAST_STAR));
  need(star < starRows().length);
  const count = starItemsNeeded(starRows()[star], beast.quality);
  const hasEnough = countInBag(context.player, beast.cost_star) >= count;
  // "quality:item,…"
  const universalSpirit = splitList(setting(Setting.UNIVERSAL_SPIRITS))
    .map((pair) => pair.split(':').map(Number))
    .find(([quality]) => quality === beast.quality)?.[1];
  need(hasEnough || universalSpirit);
  pay(context, withStandIn(context.player, beast.cost_star, universalSpirit ?? 0, count));
  beasts.stars[mountId] = star;
  updateHeroes(context);
  return { mountId, star };
});
