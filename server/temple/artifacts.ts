import { SITES } from '../../src/court/artifactRules';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { onBonus, onLordUnit } from '../player/bonuses';
import type { Context } from '../core/Context';
import { afterEachReply, on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { onItemType, pay } from '../player/rewards';
import { existingRow, row, table } from '../core/tables';
import {
  artifactProps,
  artifactsOf,
  artifactSkill,
  openArtifacts,
  powerOfProps,
  refinedOf,
  stoneItem,
} from './ownArtifacts';
import { sendHeroProps } from '../heroes/heroUpdates';
import { onStrengths } from '../player/strengths';

// Artifacts strengthen all heroes of a player and help in battle. All of them share one level. Each has sockets for
// stones (`artifactStones`), refined attributes and stars (`artifactRefining`). `temple` computes their attributes.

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
export function updateHeroes(context: Context) {
  sendHeroProps(context, Object.values(heroesOf(context.player)));
  return artifactsRecord(context.player);
}

on('ProtoWeapon_WeaponGetInfoReq', (_request, { player }) => artifactsRecord(player));

/** Number of open artifacts that each player's client knows. A new level can open more. */
const knownArtifacts = new WeakMap<Player, number>();

afterEachReply((context) => {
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
  const costs = Array.from({ length: steps }, (_, i) => existingRow('TEMPLE_LEVEL', artifacts.level + i + 1).cost);
  pay(context, costs.join(','));
  artifacts.level += steps;
  return updateHeroes(context);
});
