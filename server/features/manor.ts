/*
 * Answers the requests about a player's manor: listing, building, upgrading, speeding up,
 * harvesting and removing. Plots are read through lands, which first finishes any upgrade whose
 * time has passed, so no timer is needed. Both ways of building go through prepare, which checks
 * the conditions before anything is paid. The plots live in the player's 'manor' slice and are
 * changed in place; record turns one into an answer.
 */
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { priceOfHaste, REMOVABLE } from '../../src/home/rules';
import { attributes, GOLD, LEVEL } from '../attributes';
import type { Context } from '../Context';
import { on } from '../handlers';
import type { Player } from '../Player';
import { need } from '../Refusal';
import { give, ITEM, owned, pay, pieces } from '../rewards';
import { numberSetting, table } from '../tables';
import { buildingTime } from './privilege';

/**
 * Plot whose level decides which other plots are open.
 */
const HALL = 1;
const EMPTY = 19;
/** Seconds after which a store is full. */
const FULL = 43200;
/** Units a second and level. */
const RATE = 0.5;

interface Land {
  build: number;
  /**
   * 0 while the first level is still being built.
   */
  level: number;
  /**
   * Second at which the running step ends, 0 when none runs.
   */
  end: number;
  queue: number;
  /**
   * 0 on a plot just begun, which lands replaces at completion.
   */
  harvested: number;
}

const BEGINNING: Record<number, number> = { 1: 1, 2: 2, 3: 3, 4: 4, 10: 10, 12: 12, 23: 14 };

const clock = (context: Context) => Math.floor(context.now);

function lands(context: Context): Record<string, Land> {
  const now = clock(context);
  const all = landsOf(context.player, now);
  // Completion happens on reading: a plot with level 2 and end 1000, read at 1005, becomes level 3
  // with end 0. A first building starts producing then, while an upgraded one keeps its harvest
  // time.
  for (const land of Object.values(all))
    if (land.end && land.end <= now)
      Object.assign(land, { level: land.level + 1, end: 0, queue: 0, harvested: land.harvested || now });
  return all;
}

function landsOf(player: Player, now: number): Record<string, Land> {
  return player.slice('manor', () =>
    Object.fromEntries(
      Object.entries(BEGINNING).map(([land, build]) => [land, { build, level: 1, end: 0, queue: 0, harvested: now }]),
    ),
  );
}

function record(context: Context, id: number | string) {
  const land = lands(context)[id];
  need(land, Text.NEEDS_BUILDING);
  return {
    playerUid: context.player.uid,
    manorId: Number(id),
    buildId: land.build,
    level: land.level,
    upgradeEndTime: land.end,
    upgradeQueue: land.queue,
    foodSilverLastAcqTime: land.harvested,
    totalProduceTime: 0,
    addProsperity: levelRow(land.build, land.level)?.boom ?? 0,
  };
}

/**
 * No row means no such level, which is how prepare stops upgrades at the top.
 */
const levelRow = (build: number, level: number) =>
  [...table('BUILD_LEVEL').values()].find((row) => row.bid === build && row.lv === level);
const opened = (hall: number) =>
  [...table('BUILD_NUM').values()].filter((row) => row.lv <= hall).flatMap((row) => splitList(row.unlock));

/** What the step needs and costs; the land must be the player's, or an open plot. */
function prepare(context: Context, id: number, build: number, level: number) {
  const all = lands(context);
  const land = all[id];
  // An upgrade must name the building that stands there and exactly the next level; an empty plot
  // takes only level 1 and must be opened by the hall. A plot with a running step is refused
  // either way.
  need(
    !land?.end &&
      (land
        ? land.build === build && land.level + 1 === level
        : level === 1 && opened(all[HALL].level).includes(String(id))),
    Text.NEEDS_BUILDING,
  );
  const step = levelRow(build, level);
  need(step && build !== EMPTY, Text.NEEDS_BUILDING);
  for (const condition of splitList(step.unlock)) {
    // '1:3:5' asks for building 3 at level 5 or more, '2:10' for a player of level 10; other kinds
    // count as met.
    const [kind, what, value] = condition.split(':').map(Number);
    const met =
      kind === 1
        ? Object.values(all).some((other) => other.build === what && other.level >= value)
        : kind !== 2 || attributes(context.player)[LEVEL] >= what;
    need(met, Text.NEEDS_BUILDING);
  }
  return { all, step };
}

on('ProtoManor_ManorGetManorInfoReq', (_request, context) => ({
  totalManorLineNum: 1,
  playerManorList: { playerManor: Object.keys(lands(context)).map((id) => record(context, id)) },
}));

on('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', ({ manorId, buildId, buildLv }, context) => {
  const { all, step } = prepare(context, manorId, buildId, buildLv);
  // Only one plot may be in progress here; lands has already cleared the finished ones.
  need(!Object.values(all).some((land) => land.end), Text.LIMIT_REACHED);
  pay(context, String(step.cost));
  all[manorId] ??= { build: buildId, level: 0, end: 0, queue: 0, harvested: 0 };
  Object.assign(all[manorId], { end: clock(context) + buildingTime(context, step.time), queue: 1 });
  return { playerManor: record(context, manorId) };
});

on('ProtoManor_ManorImmediateBuildOrUpGradeBuildReq', ({ manorId, buildId, buildLv }, context) => {
  const { all, step } = prepare(context, manorId, buildId, buildLv);
  const costs = pieces(String(step.cost)).map((cost) => ({
    ...cost,
    has: Math.min(owned(context.player, cost.id), cost.count),
  }));
  // With a cost of 500 and 300 owned, has is 300 and the missing 200 go into the gold price along
  // with the time.
  const lacks = costs.map(({ id, count, has }) => ({ id, count: count - has }));
  const gold = priceOfHaste(buildingTime(context, step.time), lacks, numberSetting);
  pay(context, [...costs.map(({ type, id, has }) => `${type}:${id}:${has}`), `${ITEM}:${GOLD}:${gold}`].join(','));
  all[manorId] ??= { build: buildId, level: 0, end: 0, queue: 0, harvested: clock(context) };
  // No end is set, so this works while another plot is building.
  all[manorId].level++;
  return { playerManor: record(context, manorId) };
});

on('ProtoManor_ManorSpeedBuildUpgradeReq', ({ manorId, itemId, itemNum }, context) => {
  const land = lands(context)[manorId];
  need(land?.end, Text.NEEDS_BUILDING);
  if (itemId) {
    pay(context, `3:${itemId}:${itemNum}`);
    // The end can't fall below now: with 300 seconds left, two items of 120 leave 60, three leave
    // 0, and record then completes the step.
    land.end = Math.max(land.end - Number(table('ITEM').get(String(itemId))?.data ?? 0) * itemNum, clock(context));
  } else {
    need(land.end - context.now <= numberSetting(Setting.FREE_BUILDING_SECONDS), Text.NEEDS_BUILDING);
    land.end = clock(context);
  }
  return { playerManor: record(context, manorId) };
});

on('ProtoManor_ManorGetOneBuildInfoReq', ({ manorId }, context) => ({ playerManor: record(context, manorId) }));

on('ProtoManor_ManorAcqSilverFoodAndResourcesReq', ({ manorId }, context) => {
  const land = lands(context)[manorId];
  const product = table('BUILD').get(String(land?.build))?.otype ?? 0;
  need(land && product, Text.NEEDS_BUILDING);
  const seconds = Math.min(clock(context) - land.harvested, FULL);
  // A level 3 building gives floor(5401.5) = 5401 after 3601 seconds; past 43200 seconds nothing
  // more gathers.
  const amount = Math.floor(seconds * RATE * land.level);
  land.harvested = clock(context);
  if (amount > 0) give(context, `3:${product}:${amount}`);
  context.pushAfter('ProtoManor_ManorGetOneBuildInfoReq', { playerManor: record(context, manorId) });
  return { acqInfo: [`${manorId}_${amount}_0_${seconds}`] };
});

on('ProtoManor_ManorRemoveBuildReq', ({ manorId }, context) => {
  const all = lands(context);
  need(
    all[manorId] && !all[manorId].end && Number(table('BUILD').get(String(all[manorId].build))?.type) === REMOVABLE,
    Text.NEEDS_BUILDING,
  );
  // A missing entry is an empty plot again, so prepare accepts only level 1 there.
  delete all[manorId];
  return { manorId };
});

on('ProtoManor_ManorUpGradeLineReq', () => ({ totalManorBuildLineNum: 1, totalManorCollegeTechLineNum: 1 }));
