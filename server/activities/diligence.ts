import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { onVictory } from '../battle/battles';
import type { Context } from '../core/Context';
import { Deed, deedCountsOf } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import { afterEachAnswer, on, onLogin } from '../core/handlers';
import { onSale } from '../shop/payments';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, type Row, table } from '../core/tables';

// Total counts of the player's deeds, and of his victories in some modes

const MODES: Record<number, FunctionManageIdx | undefined> = {
  [BattleType.COMBAT_TYPE_FB_WJSL]: FunctionManageIdx.INSTANCE_WJSL,
  [BattleType.COMBAT_TYPE_FB_YXYZ]: FunctionManageIdx.INSTANCE_YXYZ,
  [BattleType.COMBAT_TYPE_FB_BZLL]: FunctionManageIdx.INSTANCE_BZLL,
};

const victoriesByMode = (player: Player) => player.slice<Record<number, number>>('winsByMode', () => ({}));

onVictory(({ player }, type) => {
  const mode = MODES[type];
  if (mode) victoriesByMode(player)[mode] = (victoriesByMode(player)[mode] ?? 0) + 1;
});

const timesDone = (player: Player, { type, funType, function: mode }: Row<'DILIGENCETYPE'>) =>
  (funType ? victoriesByMode(player)[mode] : deedCountsOf(player)[type]) ?? 0;

const lastSentCounts = new WeakMap<Player, string>();

function sendDeedCounts(context: Context): void {
  const { player } = context;
  const counts = {
    data: { scdata: { ...deedCountsOf(player) } },
    scdata: { [Deed.BATTLE_WON]: { scdata: { ...victoriesByMode(player) } } },
  };
  const text = JSON.stringify(counts);
  if (lastSentCounts.get(player) === text) return;
  lastSentCounts.set(player, text);
  context.pushAfter('ProtoPlayer_PlayerAccumulateReq', counts);
}

onLogin((context) => {
  lastSentCounts.delete(context.player);
  sendDeedCounts(context);
});
afterEachAnswer((context) => lastSentCounts.has(context.player) && sendDeedCounts(context));

// Roads: stages of targets, each with a free reward and a paid one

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
const targetsOf = (type: number, tab: number) =>
  [...table('DILIGENCE').values()].filter((one) => one.type === type && one.tab === tab);

function stageRecord(player: Player, type: number, tab: number) {
  const { buy, taken } = stageOf(player, type, tab);
  return { buy, award: targetsOf(type, tab).map(({ sort }) => taken[sort] ?? 0).join('') }; // prettier-ignore
}

/** A stage opens when the free rewards of all earlier stages have been claimed. */
function isStageOpen(player: Player, type: number, tab: number): boolean {
  for (let before = 1; before < tab; before++)
    if (!targetsOf(type, before).every(({ sort }) => (stageOf(player, type, before).taken[sort] ?? 0) & FREE))
      return false;
  return true;
}

on('ProtoPlayer_CultivateGetReq', ({ tid, tp }, context) => {
  const { player } = context;
  if (!tid) {
    const all = new Set([...table('DILIGENCE').values()].map(({ type, tab }) => `${type}:${tab}`));
    const infos = [...all].map((key) => [
      key,
      stageRecord(player, ...(key.split(':').map(Number) as [number, number])),
    ]);
    return { cultivateInfos: Object.fromEntries(infos) };
  }
  const target = row('DILIGENCE', tid);
  const road = target && row('DILIGENCETYPE', target.type);
  need(target && road && isOpen(player, FunctionManageIdx.ACTIVITY_CULTIVATE), Text.NOT_OPEN);
  const { type, tab, sort } = target;
  const stage = stageOf(player, type, tab);
  const taken = stage.taken[sort] ?? 0;
  const isReached = timesDone(player, road) >= target.data && isStageOpen(player, type, tab);
  need(isReached && (tp === FREE || (tp === PAID && stage.buy)) && !(taken & tp), Text.NOT_REACHED);
  stage.taken[sort] = taken | tp;
  give(context, tp === FREE ? target.freeRewards : target.payRewards);
  return { cultivateInfos: { [`${type}:${tab}`]: stageRecord(player, type, tab) } };
});

/** `ext` is a target of the stage whose paid rewards are bought. */
onSale(ROAD_PRODUCTS, (context, product, ext) => {
  const { player } = context;
  const target = row('DILIGENCE', ext);
  need(target && product.fun === 100 * target.type + target.tab, Text.NOT_OPEN);
  const { type, tab } = target;
  const stage = stageOf(player, type, tab);
  need(!stage.buy, Text.BOUGHT);
  return {
    name: row('DILIGENCETYPE', type)!.tab,
    credit() {
      stage.buy = true;
      const cultivateInfos = { [`${type}:${tab}`]: stageRecord(player, type, tab) };
      context.pushAfter('ProtoPlayer_CultivateGetReq', { cultivateInfos });
    },
  };
});
