import { GameConfig } from '../core/GameConfig';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE, CLAIMED } from './ActivityItemInfo';
import { tablesOf } from './activityRows';
import { type RowState, stateOf } from './rowStates';

type GiftRow = RowOf<'GiftPackage_1'>;
export type ActivityGiftItem = GiftRow & { state: RowState };

/** Value of the column `paytype`: the pack can be bought again every day or every week. */
const RENEWED = 1;
/** Value of the column `time`: the pack is renewed every day. */
const DAILY = 1;
// Values of the column `subtype` that move a pack to the top of its tab
const ALWAYS_FIRST = 9;
const FIRST_WHEN_CLAIMABLE = 10;

// The first digit of a pack's id is the number of its table, the second digit that of its tab.
const tableNumberOf = (id: number): number => Number(String(id)[0]);
export const tabOf = (id: number): number => Number(String(id)[1]);

/** Table row of a pack. While an app store reviews the game (`iosVerify`), only packs of the first table are shown. */
function packRow(activity: ActivityInfo, id: number): GiftRow | undefined {
  const table = tablesOf(activity)[tableNumberOf(id) - 1] ?? '';
  const reviewTable = table === 'GiftPackage_1' ? 'IosGiftPackage' : '';
  const shownTable = GameConfig.iosVerify ? reviewTable : table;
  return shownTable ? (TemplateReader.getTemplateById(shownTable, id) as GiftRow | undefined) : undefined;
}

/** All packs that are not claimed yet. While an app store reviews the game (`iosVerify`), also the claimed packs. */
function shownPacks(activity: ActivityInfo): ActivityGiftItem[] {
  const shown = [...activity.mapItem].filter(([, { status }]) => status !== CLAIMED || GameConfig.iosVerify);
  const rows = shown.flatMap(([id]) => packRow(activity, id) ?? []);
  return rows.map((row) => ({ ...row, state: stateOf(activity, row) }));
}

/** The packs of each tab, in their order. While an app store reviews the game, all packs are on one tab. */
export function giftTabs(activity: ActivityInfo): ActivityGiftItem[][] {
  const allPacks = shownPacks(activity);
  if (GameConfig.iosVerify) return allPacks.length ? [allPacks] : [];
  const packsByTab = new Map<number, ActivityGiftItem[]>();
  for (const pack of allPacks) {
    const tab = tabOf(pack.id);
    packsByTab.set(tab, [...(packsByTab.get(tab) ?? []), pack]);
  }
  const tabs = [...packsByTab].sort(([a], [b]) => a - b).map(([, packs]) => packs);
  // `placeOf` moves some packs to the top. All others have the order of the table's column `sort`.
  return tabs.map((packs) => packs.sort((a, b) => placeOf(a) - placeOf(b) || a.sort - b.sort));
}

/** Place of a pack in its tab. Packs with the same place are sorted by the column `sort`. */
function placeOf({ id, subtype, state }: ActivityGiftItem): number {
  if (subtype === ALWAYS_FIRST && tableNumberOf(id) === 1) return 0;
  return subtype === FIRST_WHEN_CLAIMABLE && state.status === CLAIMABLE ? 1 : 2;
}

/**
 * Times at which packs can be bought again, with the titles of their tabs. Includes tabs whose packs are all sold out.
 */
export function renewals(activity: ActivityInfo): (readonly [tab: string, time: number])[] {
  const { refTime: nextDay, weekRef: nextWeek } = activity.mapOtherInfo;
  const rows = [...activity.mapItem.keys()].flatMap((id) => packRow(activity, id) ?? []);
  const renewalTimes = rows
    .filter(({ paytype }) => paytype === RENEWED)
    .map(({ text_tab, time }) => [text_tab, time === DAILY ? nextDay : nextWeek] as const);
  // Lists each tab and time only once.
  return [...new Map(renewalTimes.map((renewal) => [renewal.join(), renewal])).values()];
}

/**
 * Finds the pack that the page should show first: the index of its tab, and its index there. With `subtype`, this is the first pack
 * of that type; the packs for each resource have a subtype of their own. Otherwise it is the first pack in `ids`
 * ("id_id").
 */
export function giftFor(
  tabs: readonly ActivityGiftItem[][],
  subtype: number | undefined,
  ids: string,
): { tabIndex: number; packIndex: number } | null {
  const wantedIds = splitList(ids, '_').map(Number);
  const isWanted = (gift: ActivityGiftItem) => (subtype ? gift.subtype === subtype : wantedIds.includes(gift.id));
  const tabIndex = tabs.findIndex((gifts) => gifts.some(isWanted));
  return tabIndex < 0 ? null : { tabIndex, packIndex: tabs[tabIndex].findIndex(isWanted) };
}
