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

// How often the player has done each thing, ever, and how many battles of some modes he has won

const MODES: Record<number, FunctionManageIdx | undefined> = {
  [BattleType.COMBAT_TYPE_FB_WJSL]: FunctionManageIdx.INSTANCE_WJSL,
  [BattleType.COMBAT_TYPE_FB_YXYZ]: FunctionManageIdx.INSTANCE_YXYZ,
  [BattleType.COMBAT_TYPE_FB_BZLL]: FunctionManageIdx.INSTANCE_BZLL,
};

const wins = (player: Player) => player.slice<Record<number, number>>('winsByMode', () => ({}));

onVictory(({ player }, type) => {
  const mode = MODES[type];
  if (mode) wins(player)[mode] = (wins(player)[mode] ?? 0) + 1;
});

const timesDone = (player: Player, { type, funType, function: mode }: Row<'DILIGENCETYPE'>) =>
  (funType ? wins(player)[mode] : deedCountsOf(player)[type]) ?? 0;

const told = new WeakMap<Player, string>();

function tellDeeds(context: Context): void {
  const { player } = context;
  const counts = {
    data: { scdata: { ...deedCountsOf(player) } },
    scdata: { [Deed.BATTLE_WON]: { scdata: { ...wins(player) } } },
  };
  const text = JSON.stringify(counts);
  if (told.get(player) === text) return;
  told.set(player, text);
  context.pushAfter('ProtoPlayer_PlayerAccumulateReq', counts);
}

onLogin((context) => {
  told.delete(context.player);
  tellDeeds(context);
});
afterEachAnswer((context) => told.has(context.player) && tellDeeds(context));

// The roads: stages of targets with a free and a bought reward each

const ROADS = 5;
const FREE = 1;
const PAID = 2;

interface Stage {
  buy: boolean;
  /** By place: 1 free, 2 bought, 3 both are taken. */
  taken: Record<number, number>;
}

const stages = (player: Player) => player.slice<Record<string, Stage>>('diligence', () => ({}));
const stageOf = (player: Player, type: number, tab: number) =>
  (stages(player)[`${type}:${tab}`] ??= { buy: false, taken: {} });
const targetsOf = (type: number, tab: number) =>
  [...table('DILIGENCE').values()].filter((one) => one.type === type && one.tab === tab);

function record(player: Player, type: number, tab: number) {
  const { buy, taken } = stageOf(player, type, tab);
  return { buy, award: targetsOf(type, tab).map(({ sort }) => taken[sort] ?? 0).join('') }; // prettier-ignore
}

/** The free rewards of the stages before have to be taken. */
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
    const infos = [...all].map((key) => [key, record(player, ...(key.split(':').map(Number) as [number, number]))]);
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
  return { cultivateInfos: { [`${type}:${tab}`]: record(player, type, tab) } };
});

/** `ext` names a target of the stage whose second line is bought. */
onSale(ROADS, (context, product, ext) => {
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
      const cultivateInfos = { [`${type}:${tab}`]: record(player, type, tab) };
      context.pushAfter('ProtoPlayer_CultivateGetReq', { cultivateInfos });
    },
  };
});
