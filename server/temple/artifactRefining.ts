/*
 * Raises the attributes of an artifact in paid steps up to the limits of its star, and then the
 * star itself. Both requests get the artifact's record from `needRefinable`, pay, change that
 * record in place and answer through `sendRefined`.
 */
import { REFINE_GAIN, refiningsLeft } from '../../src/court/artifactRules';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { pay, multiplyRewards } from '../player/rewards';
import { table } from '../core/tables';
import { isArtifactOpen, refinedOf, starRow } from './ownArtifacts';
import { updateHeroes } from './artifacts';

// An artifact is refined until all of its attributes have reached the limit of its present star. Then the player can
// raise it to the next star, which has higher limits.

const TOP_STAR = GameDataConfig.HERO_STAR;
const MOST_REFINED_AT_ONCE = 5;

/**
 * Rows are grouped by artifact and star: artifact 100 at star 2 has `gp` 1002. Each row limits one
 * attribute.
 */
const refiningRows = (artifact: number, star: number) =>
  [...table('TEMPLEWEPCL').values()].filter(({ gp }) => gp === 10 * artifact + star);
const isFullyRefined = (player: Player, artifact: number) => {
  const { star, props } = refinedOf(player, artifact);
  return !refiningsLeft(refiningRows(artifact, star), props);
};

const needRefinable = ({ player }: Context, artifact: number) => {
  // Ids of sockets, such as 101, are refused here, since an artifact's own id is a multiple of
  // 100.
  need(
    artifact % 100 === 0 &&
      isArtifactOpen(player, artifact) &&
      isOpen(player, FunctionManageIdx.TEMPLE_ARTIFACT_REFRESH),
  );
  return refinedOf(player, artifact);
};
/**
 * Must run after the change, because it reads the record again and sends the heroes' attributes
 * that depend on it.
 */
const sendRefined = (context: Context, weaponId: number) => {
  context.push('ProtoWeapon_WeaponGetInfoReq', updateHeroes(context));
  const { star, props } = refinedOf(context.player, weaponId);
  return { weaponId, rank: star, propMap: props };
};

on('ProtoWeapon_WeaponQuenchingReq', ({ weaponId, num }, context) => {
  const refinement = needRefinable(context, weaponId);
  need(num >= 1 && num <= MOST_REFINED_AT_ONCE && !isFullyRefined(context.player, weaponId));
  const rows = refiningRows(weaponId, refinement.star);
  // Nobody pays for refinings without effect: if 5 are requested and 2 are left, 2 are paid.
  const count = Math.min(num, refiningsLeft(rows, refinement.props));
  // The cost is taken from the first row and covers one refining of all attributes together.
  pay(context, multiplyRewards(rows[0].cost, count));
  // An attribute without a value starts at 0, and one that reaches its limit early stays there
  // while the others grow.
  for (const { property, max } of rows)
    refinement.props[property] = Math.min(max, (refinement.props[property] ?? 0) + REFINE_GAIN * count);
  return sendRefined(context, weaponId);
});

on('ProtoWeapon_WeaponUpgradeStarReq', ({ weaponId }, context) => {
  const refinement = needRefinable(context, weaponId);
  const next = starRow(weaponId, refinement.star + 1);
  need(refinement.star < TOP_STAR && next && isFullyRefined(context.player, weaponId));
  pay(context, next.cost);
  // The attributes keep their values. The new star selects other rows, whose higher limits allow
  // refining to go on.
  refinement.star++;
  return sendRefined(context, weaponId);
});
