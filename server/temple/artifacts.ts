import {
  artifactOf,
  acceptsKind,
  REFINE_GAIN,
  refiningsLeft,
  SITES,
  MAX_STONE_LEVEL,
} from '../../src/court/artifactRules';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { onBonus, onLordUnit } from '../player/bonuses';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import { afterEachAnswer, on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { onItemType, pay, multiplyRewards } from '../player/rewards';
import { row, table } from '../core/tables';
import {
  artifactProps,
  artifactsOf,
  artifactSkill,
  isArtifactOpen,
  openArtifacts,
  powerOfProps,
  refinedOf,
  starRow,
  stoneItem,
} from './temple';
import { sendHeroProps } from '../heroes/heroRequests';
import { onStrengths } from '../player/strengths';

// Artifacts strengthen all heroes of a player and help in battle. Each has sockets for stones, refined attributes and
// stars; all of them share one level. `temple` computes their attributes.

const TOP_STAR = GameDataConfig.HERO_STAR;
const MOST_REFINED_AT_ONCE = 5;

const levelProps = (player: Player) =>
  openArtifacts(player).length ? (row('TEMPLE_LEVEL', artifactsOf(player).level)?.prop ?? '') : '';

onBonus('heroes', (player) =>
  [levelProps(player), ...openArtifacts(player).map((id) => artifactProps(player, id))].filter(Boolean).join(','),
);

onLordUnit(BattleConfig.UNIT_TYPE_WEAPON, (player) => {
  const open = openArtifacts(player);
  if (!open.length) return null;
  const skills = open.map((id) => artifactSkill(player, id));
  return {
    idStr: String(open.at(-1)),
    skills: Object.fromEntries(skills.map(({ id, level }) => [id, level])),
    intMap: { lv: artifactsOf(player).level },
  };
});

const stoneInfos = (player: Player) =>
  Object.entries(artifactsOf(player).stones).map(([uid, { kind, level, exp }]) => ({
    stoneUid: Number(uid),
    stoneLv: level,
    stoneExp: exp,
    funid: kind,
  }));

/**
 * Everything that the client shows about a player's artifacts: their common level, the skill, stars and power of each,
 * and the stones in their sockets.
 */
function artifactsRecord(player: Player) {
  const { level, sites: stoneBySocket } = artifactsOf(player);
  const open = openArtifacts(player);
  const powerInfo = open.map((id) => {
    const skill = artifactSkill(player, id);
    const { star, props } = refinedOf(player, id);
    return {
      id,
      power: powerOfProps(artifactProps(player, id)),
      skillId: skill.id,
      lv: skill.level,
      rank: star,
      propMap: props,
    };
  });
  return {
    lv: level,
    // Levels are bought with items, so there is no experience.
    exp: 0,
    powerInfo,
    // The id of a socket is that of its artifact plus its number: 101 to 106 for artifact 100.
    weaponInfos: open.flatMap((id) =>
      SITES.map((socket) => ({ weaponId: id + socket, stoneUid: stoneBySocket[id + socket] ?? 0 })),
    ),
    stoneInfos: stoneInfos(player),
    totalPower: powerInfo.reduce((sum, { power }) => sum + power, 0) + powerOfProps(levelProps(player)),
  };
}

onStrengths((player) => {
  const { level, sites, stones } = artifactsOf(player);
  const open = openArtifacts(player);
  const skills = open.map((id) => artifactSkill(player, id)).filter(({ id }) => id);
  return {
    weaponInfo: {
      lv: level,
      // Other players receive the kinds of the stones, not their uids.
      weaponInfos: open.flatMap((id) =>
        SITES.map((site) => {
          const stone = stones[sites[id + site]];
          return { weaponId: id + site, stoneUid: (stone && stoneItem(stone)?.id) ?? 0 };
        }),
      ),
      skillIds: Object.fromEntries(skills.map(({ id, level: skillLevel }) => [id, skillLevel])),
      weaponStar: Object.fromEntries(open.map((id) => [id, refinedOf(player, id).star])),
    },
  };
});

/** Called when an artifact has changed: sends the heroes' attributes, which depend on it, and returns the artifacts. */
function updateHeroes(context: Context) {
  sendHeroProps(context, Object.values(heroesOf(context.player)));
  return artifactsRecord(context.player);
}

on('ProtoWeapon_WeaponGetInfoReq', (_request, { player }) => artifactsRecord(player));

/** Number of open artifacts that each player's client knows. A new level can open more. */
const knownArtifacts = new WeakMap<Player, number>();

afterEachAnswer((context) => {
  const before = knownArtifacts.get(context.player);
  const now = openArtifacts(context.player).length;
  if (before === now) return;
  knownArtifacts.set(context.player, now);
  if (before !== undefined) context.push('ProtoWeapon_WeaponGetInfoReq', updateHeroes(context));
});

onItemType(GameDataConfig.ITEM_TYPE_GSTONE, (context, id, count) => {
  const artifacts = artifactsOf(context.player);
  const stone = row('ITEM', id);
  need(stone && count > 0);
  for (let i = 0; i < count; i++)
    artifacts.stones[++artifacts.last] = { kind: stone.funid, level: stone.level, exp: 0 };
  context.push('ProtoWeapon_WeaponPushStoneInfoReq', { stoneInfos: stoneInfos(context.player) });
});

on('ProtoWeapon_WeaponUseItemUpLvReq', ({ num }, context) => {
  const artifacts = artifactsOf(context.player);
  const steps = Math.min(num || 1, table('TEMPLE_LEVEL').size - artifacts.level);
  need(openArtifacts(context.player).length && steps > 0);
  const costs = Array.from({ length: steps }, (_, i) => row('TEMPLE_LEVEL', artifacts.level + i + 1)!.cost);
  pay(context, costs.join(','));
  artifacts.level += steps;
  return updateHeroes(context);
});

// Putting stones into the sockets ("sites") of artifacts

function acceptsStone(player: Player, site: number, kind: number): boolean {
  return isArtifactOpen(player, site) && acceptsKind(row('TEMPLE_WEAPON', site)?.itype, kind);
}

on('ProtoWeapon_WeaponInlayReq', ({ site, stoneUid }, context) => {
  const { sites, stones } = artifactsOf(context.player);
  const uid = Number(stoneUid);
  need(SITES.includes(site % 100) && isArtifactOpen(context.player, artifactOf(site)));
  if (uid) {
    need(stones[uid] && !Object.values(sites).includes(uid) && acceptsStone(context.player, site, stones[uid].kind));
  } else need(sites[site]);
  sites[site] = uid;
  return updateHeroes(context);
});

/** Puts the best unused stone into each socket that is empty or has a weaker one. */
on('ProtoWeapon_WeaponOnKeyInlayReq', ({ weaponId }, context) => {
  const { sites, stones } = artifactsOf(context.player);
  need(weaponId % 100 === 0 && isArtifactOpen(context.player, weaponId));
  for (const site of SITES.map((one) => weaponId + one)) {
    const set = new Set(Object.values(sites));
    const [best] = Object.entries(stones)
      .filter(([uid, { kind }]) => !set.has(Number(uid)) && acceptsStone(context.player, site, kind))
      .sort(([, a], [, b]) => b.level - a.level || a.kind - b.kind);
    if (best && best[1].level > (stones[sites[site]]?.level ?? 0)) sites[site] = Number(best[0]);
  }
  return updateHeroes(context);
});

/**
 * Merges stones into another stone of the same kind, which gets all their experience. Surplus experience counts towards
 * its next level.
 */
on('ProtoWeapon_WeaponSwallowReq', ({ masterStone, deputyStone }, context) => {
  const { sites, stones } = artifactsOf(context.player);
  const target = stones[Number(masterStone)];
  const melted = [...new Set(deputyStone.map(Number))];
  const set = new Set(Object.values(sites));
  need(target && set.has(Number(masterStone)) && target.level < MAX_STONE_LEVEL && melted.length);
  need(melted.every((uid) => stones[uid]?.kind === target.kind && !set.has(uid)));
  for (const uid of melted) {
    target.exp += stones[uid].exp + (row('TEMPLE_STONELv', stones[uid].level)?.exp1 ?? 0);
    delete stones[uid];
  }
  for (let next; (next = row('TEMPLE_STONELv', target.level + 1)) && target.exp >= next.exp;) {
    target.exp -= next.exp;
    target.level++;
  }
  return updateHeroes(context);
});

// Refining artifacts and raising their stars

const refiningRows = (artifact: number, star: number) =>
  [...table('TEMPLEWEPCL').values()].filter(({ gp }) => gp === 10 * artifact + star);
const isFullyRefined = (player: Player, artifact: number) => {
  const { star, props } = refinedOf(player, artifact);
  return !refiningsLeft(refiningRows(artifact, star), props);
};

const needRefinable = ({ player }: Context, artifact: number) => {
  need(
    artifact % 100 === 0 &&
      isArtifactOpen(player, artifact) &&
      isOpen(player, FunctionManageIdx.TEMPLE_ARTIFACT_REFRESH),
  );
  return refinedOf(player, artifact);
};
const sendRefined = (context: Context, weaponId: number) => {
  context.push('ProtoWeapon_WeaponGetInfoReq', updateHeroes(context));
  const { star, props } = refinedOf(context.player, weaponId);
  return { weaponId, rank: star, propMap: props };
};

on('ProtoWeapon_WeaponQuenchingReq', ({ weaponId, num }, context) => {
  const refinement = needRefinable(context, weaponId);
  need(num >= 1 && num <= MOST_REFINED_AT_ONCE && !isFullyRefined(context.player, weaponId));
  const rows = refiningRows(weaponId, refinement.star);
  const count = Math.min(num, refiningsLeft(rows, refinement.props));
  pay(context, multiplyRewards(rows[0].cost, count));
  for (const { property, max } of rows)
    refinement.props[property] = Math.min(max, (refinement.props[property] ?? 0) + REFINE_GAIN * count);
  return sendRefined(context, weaponId);
});

on('ProtoWeapon_WeaponUpgradeStarReq', ({ weaponId }, context) => {
  const refinement = needRefinable(context, weaponId);
  const next = starRow(weaponId, refinement.star + 1);
  need(refinement.star < TOP_STAR && next && isFullyRefined(context.player, weaponId));
  pay(context, next.cost);
  refinement.star++;
  return sendRefined(context, weaponId);
});
