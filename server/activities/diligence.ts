import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { timesDone } from './diligenceCounts';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { onSale } from '../shop/payments';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { existingRow, row, table } from '../core/tables';

// Roads: each is about one kind of deeds, such as victories in a mode, and has stages of targets. A target has a free
// reward and a paid one, for players who have bought the stage. The next stage opens when all free rewards have been
// claimed. `diligenceCounts` counts the deeds.
//
// Stages are stored by road and number, such as "2:1". Tables and messages call a road `type`, the number of a stage
// `tab`, and a target's place in its stage `sort`.

const ROAD_PRODUCTS = 5;
const FREE = 1;
const PAID = 2;

interface Stage {
  buy: boolean;
  /** Claimed rewards by target: 1 for the free one, 2 for the paid one, 3 for both. */
  taken: Record<number, number>;
}

const stagesOf = (player: Player) => player.slice<Record<string, Stage>>('diligence', () => ({}));
const stageOf = (player: Player, type: number, tab: number) =>
  (stagesOf(player)[`${type}:${tab}`] ??= { buy: false, taken: {} });
/** Targets of a stage. `type` is the road, `tab` the number of the stage on it. */
const targetsOf = (type: number, tab: number) =>
  [...table('DILIGENCE').values()].filter((target) => target.type === type && target.tab === tab);

/** A stage as clients read it: `award` has one digit for each target, which means the same as in `Stage.taken`. */
function stageInfo(player: Player, type: number, tab: number) {
  const { buy, taken } = stageOf(player, type, tab);
  return { buy, award: targetsOf(type, tab).map(({ sort }) => taken[sort] ?? 0).join('') }; // prettier-ignore
}

/** A stage opens when the free rewards of all earlier stages have been claimed. */
function isStageOpen(player: Player, type: number, tab: number): boolean {
  for (let earlier = 1; earlier < tab; earlier++) {
    const hasTakenAll = targetsOf(type, earlier).every(
      ({ sort }) => (stageOf(player, type, earlier).taken[sort] ?? 0) & FREE,
    );
    if (!hasTakenAll) return false;
  }
  return true;
}

function allStages(player: Player) {
  const stages = new Set([...table('DILIGENCE').values()].map(({ type, tab }) => `${type}:${tab}`));
  const infos = [...stages].map((stage) => {
    const [type, tab] = stage.split(':').map(Number);
    return [stage, stageInfo(player, type, tab)];
  });
  return { cultivateInfos: Object.fromEntries(infos) };
}

/**
 * Claims a reward of the target `tid`: with `tp` 1 the free one, with 2 the paid one. Without `tid` returns all stages.
 */
on('ProtoPlayer_CultivateGetReq', ({ tid, tp }, context) => {
  const { player } = context;
  if (!tid) return allStages(player);
  const target = row('DILIGENCE', tid);
  const road = target && row('DILIGENCETYPE', target.type);
  need(target && road && isOpen(player, FunctionManageIdx.ACTIVITY_CULTIVATE), Text.NOT_OPEN);
  const { type, tab, sort } = target;
  const stage = stageOf(player, type, tab);
  const taken = stage.taken[sort] ?? 0;
  const isReached = timesDone(player, road) >= target.data && isStageOpen(player, type, tab);
  const isPaidFor = tp === FREE || (tp === PAID && stage.buy);
  need(isReached && isPaidFor && !(taken & tp), Text.NOT_REACHED);
  stage.taken[sort] = taken | tp;
  give(context, tp === FREE ? target.freeRewards : target.payRewards);
  return { cultivateInfos: { [`${type}:${tab}`]: stageInfo(player, type, tab) } };
});

/** `ext` is a target of the stage whose paid rewards are bought. */
onSale(ROAD_PRODUCTS, (context, product, ext) => {
  const { player } = context;
  const target = row('DILIGENCE', ext);
  // The column `fun` of a product names its stage: 100 times the road plus the number of the stage.
  need(target && product.fun === 100 * target.type + target.tab, Text.NOT_OPEN);
  const { type, tab } = target;
  const stage = stageOf(player, type, tab);
  need(!stage.buy, Text.BOUGHT);
  return {
    name: existingRow('DILIGENCETYPE', type).tab,
    // Runs when the player has paid.
    credit() {
      stage.buy = true;
      const cultivateInfos = { [`${type}:${tab}`]: stageInfo(player, type, tab) };
      context.pushAfter('ProtoPlayer_CultivateGetReq', { cultivateInfos });
    },
  };
});
