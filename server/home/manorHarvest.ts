import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { HARVEST_FROM } from '../../src/home/rules';
import { cityTotals, productionOf } from './cityEffects';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, countInBag } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { countDeed, Deed } from '../tasks/deeds';
import { NO_TEXT, nowInSeconds, currentLands, landRecord } from './manor';

// Players harvest what the buildings of their home city have produced.

/** Seconds after which a plot stops producing. */
const SECONDS_UNTIL_FULL = 43200;
/** Tolerance in seconds, since the client's clock may be ahead. */
const TOLERATED_SECONDS = 5;

/** Harvests what a plot has produced. What does not fit into the warehouse stays on the plot. */
on('ProtoManor_ManorAcqSilverFoodAndResourcesReq', ({ manorId }, context) => {
  const { player } = context;
  const land = currentLands(context)[manorId];
  const product = row('BUILD', land?.build ?? 0)?.otype;
  need(land?.level && product, Text.CONDITIONS_NOT_MET);

  const producingSeconds = Math.min(nowInSeconds(context) - land.harvested, SECONDS_UNTIL_FULL);
  const fewestSeconds = numberSetting(HARVEST_FROM) - TOLERATED_SECONDS;
  need(producingSeconds >= fewestSeconds);

  const perSecond = productionOf(player, land);
  const capacity = cityTotals(player)[`s${GameDataConfig.changeItemIDToObject(product)}`] ?? Infinity;
  const room = Math.max(0, capacity - countInBag(player, product));
  const amount = Math.min(Math.floor(producingSeconds * perSecond), room);
  need(amount > 0, NO_TEXT);

  const fitsIn = amount < room;
  const harvestedSeconds = fitsIn ? producingSeconds : Math.min(Math.ceil(amount / perSecond), producingSeconds);
  land.harvested = nowInSeconds(context) - (producingSeconds - harvestedSeconds);

  // Small harvests do not count for tasks: with an almost full warehouse a player could repeat them without end.
  if (harvestedSeconds >= fewestSeconds) countDeed(context, Deed.HARVESTED);
  give(context, `${ITEM}:${product}:${amount}`);
  context.pushAfter('ProtoManor_ManorGetOneBuildInfoReq', { playerManor: landRecord(context, manorId) });
  // "plot_amount_critical_seconds". Harvests are never critical.
  return { acqInfo: [`${manorId}_${amount}_0_${harvestedSeconds}`] };
});
