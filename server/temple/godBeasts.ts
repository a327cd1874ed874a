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
import { ITEM, countInBag, pay, parseRewards } from '../player/rewards';
import { row, setting, table } from '../core/tables';
import { beastsOf, beastSkills } from './temple';
import { Setting } from '../../src/core/settings';
import { sendHeroProps } from '../heroes/heroRequests';
import { onStrengths } from '../player/strengths';

// God beasts strengthen all heroes of a player, and the ridden one helps in battle. All beasts share their tier and the
// levels of their skills; each has its own stars.

const EXPERIENCE_GAINS = [5, 10];

opensWith(
  [
    FunctionManageIdx.TEMPLE_GODBEAST,
    FunctionManageIdx.TEMPLE_GODBEAST_STAR,
    FunctionManageIdx.INSTANCE_WJSL,
    FunctionManageIdx.INSTANCE_WJELITE,
  ],
  (player) => beastsOf(player).step > 0,
);
const areBeastsOpen = (player: Player) => isOpen(player, FunctionManageIdx.TEMPLE_GODBEAST);
const openSkills = (player: Player) => row('HORSELV', beastsOf(player).step)?.sknum ?? 0;
const updateHeroes = (context: Context) => sendHeroProps(context, Object.values(heroesOf(context.player)));

const starRows = () => [...table('HORSESTAR').values()];

onBonus('heroes', (player) => {
  const { active, step, stars } = beastsOf(player);
  if (!active.length) return '';
  const props = active.flatMap((id) => {
    const beast = row('HORSE', id);
    return beast ? [beastProps(beast, starRows(), stars[id] ?? 0), beast.rareprop ?? ''] : [];
  });
  return [row('HORSELV', step)?.prop ?? '', ...props].filter(Boolean).join(',');
});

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
  const beast = row('HORSE', ridden)!;
  const star = stars[ridden] ?? 0;
  const learned = beastSkills(ridden).flatMap((id, i): [number, number][] => (skills[i] ? [[id, skills[i]]] : []));
  const extra = splitList(beast.extraskill)
    .map((entry) => entry.split(':').map(Number))
    .filter(([needed]) => needed <= star);
  const replaced = new Set(extra.map(([, old]) => old));
  for (const [, , id] of extra) if (!replaced.has(id)) learned.push([id, star + 1]);
  return { idStr: String(ridden), skills: Object.fromEntries(learned), intMap: { lv: 1, lvId: step, pt: beast.pt } };
});

on('ProtoPlayer_PlayerActiveMountReq', ({ mountId }, context) => {
  const beasts = beastsOf(context.player);
  const beast = row('HORSE', mountId);
  need(beast && areBeastsOpen(context.player) && !beasts.active.includes(mountId));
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
  return Array.from({ length: openSkills(player) }, (_, i) => beasts.skills[i] || 1);
}

on('ProtoPlayer_PlayerChangeMountReq', ({ mountId }, { player }) => {
  const beasts = beastsOf(player);
  need(beasts.active.includes(mountId));
  beasts.ridden = mountId;
  return { mountId };
});

on('ProtoPlayer_PlayerMountUpRankReq', (_request, context) => {
  const beasts = beastsOf(context.player);
  const now = row('HORSELV', beasts.step);
  const next = row('HORSELV', beasts.step + 1);
  need(now && next && beasts.active.length);
  pay(context, next.cost);
  beasts.exp += EXPERIENCE_GAINS[Number(Math.random() * 10_000 < now.showRate)];
  if (beasts.exp >= next.exp) {
    beasts.exp -= next.exp;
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

on('ProtoPlayer_PlayerMountUpSkillReq', ({ site, level }, context) => {
  const beasts = beastsOf(context.player);
  const next = row('HORSESKILL', level);
  need(next && beasts.skills[site - 1] >= 1 && level === beasts.skills[site - 1] + 1);
  pay(context, next.cost);
  beasts.skills[site - 1] = level;
  return { mountSkLv: beasts.skills };
});

/** Universal spirits of the beast's quality replace the spirits that the player does not have. */
on('ProtoPlayer_PlayerMountUpStarReq', ({ mountId }, context) => {
  const beasts = beastsOf(context.player);
  const beast = row('HORSE', mountId);
  const star = (beasts.stars[mountId] ?? 0) + 1;
  need(beast && beasts.active.includes(mountId) && isOpen(context.player, FunctionManageIdx.TEMPLE_GODBEAST_STAR));
  need(star < starRows().length);
  const count = starItemsNeeded(starRows()[star], beast.quality);
  const ownSpirits = Math.min(count, countInBag(context.player, beast.cost_star));
  const universal = splitList(setting(Setting.UNIVERSAL_SPIRITS))
    .map((pair) => pair.split(':').map(Number))
    .find(([quality]) => quality === beast.quality)?.[1];
  const cost = [`${ITEM}:${beast.cost_star}:${ownSpirits}`];
  if (ownSpirits < count) {
    need(universal);
    cost.push(`${ITEM}:${universal}:${count - ownSpirits}`);
  }
  pay(context, cost.filter((one) => parseRewards(one)[0].count).join(','));
  beasts.stars[mountId] = star;
  updateHeroes(context);
  return { mountId, star };
});
