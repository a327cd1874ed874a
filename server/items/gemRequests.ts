import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { gemPrice, gemUpgrade } from '../../src/items/gemRules';
import { SILVER } from '../player/attributes';
import type { Context } from '../core/Context';
import { suitIsOpen, suitOf } from './equipment';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, countInBag, pay } from '../player/rewards';
import { row } from '../core/tables';
import { sendEquipment } from './equipmentRequests';

// Requests for the gems in a suit. Each suit has one gem of each kind.

/**
 * The gems of a suit by their kind, and the kind of this gem. Refuses the request if the suit or its gems are not open,
 * or if the item is no gem.
 */
function needGemsOfSuit(
  { player }: Context,
  suitId: number,
  gem: number,
): { stones: Record<string, number>; kind: number } {
  need(suitIsOpen(player, suitId) && isOpen(player, FunctionManageIdx.GEM), Text.NOT_OPEN);
  const item = row('ITEM', gem);
  need(Number(item?.type) === GameDataConfig.ITEM_TYPE_GEM);
  return { stones: suitOf(player, suitId).stones, kind: item!.funid };
}

/** Puts a gem from the bag into a suit. The replaced gem of the same kind returns to the bag. */
on('ProtoSmithy_SmithySetStoneReq', ({ suitId, stoneid }, context) => {
  const { stones, kind } = needGemsOfSuit(context, suitId, stoneid);
  pay(context, `${ITEM}:${stoneid}:1`);
  if (stones[kind]) give(context, `${ITEM}:${stones[kind]}:1`);
  stones[kind] = stoneid;
  sendEquipment(context, []);
});

on('ProtoSmithy_SmithyTakeStoneReq', ({ suitId, stoneid }, context) => {
  const { stones, kind } = needGemsOfSuit(context, suitId, stoneid);
  need(stones[kind] === stoneid);
  delete stones[kind];
  give(context, `${ITEM}:${stoneid}:1`);
  sendEquipment(context, []);
});

/** Raises a gem in its slot by merging gems from the bag into it. */
on('ProtoSmithy_SmithyStoneEquipReq', ({ suitId, stoneid }, context) => {
  const { stones, kind } = needGemsOfSuit(context, suitId, stoneid);
  need(stones[kind] === stoneid);
  const gemRow = (id: number) => row('STONECOMBINE', id);
  const nextGem = Number(gemRow(stoneid)?.nxtId);
  const upgrade = gemUpgrade(stoneid, (id) => countInBag(context.player, id), gemRow);
  need(upgrade, nextGem > 0 ? Text.NOT_ENOUGH : Text.HIGHEST_LEVEL);
  const gems = [...upgrade.used].map(([id, count]) => `${ITEM}:${id}:${count}`);
  pay(context, [...gems, `${ITEM}:${SILVER}:${gemPrice(upgrade.made, gemRow)}`].join(','));
  stones[kind] = nextGem;
  sendEquipment(context, []);
});
