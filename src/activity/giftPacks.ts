import { GameConfig } from '../core/GameConfig';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE, CLAIMED } from './ActivityItemInfo';
import { tablesOf } from './activityRows';
import { type RowState, stateOf } from './rowStates';

type GiftRow = RowOf<'GiftPackage_1'>;
export type ActivityGiftItem = GiftRow & { state: RowState };

const WITH_REFRESH = 1;
const DAILY = 1;
const FIRST = 9;
const CLAIMABLE_FIRST = 10;
export const tabOf = (id: number): number => Number(String(id)[1]);

/** The first digit of a pack's id is the number of its table, the second digit that of its tab. */
function packRow(activity: ActivityInfo, id: number): GiftRow | undefined {
  const table = tablesOf(activity)[Number(String(id)[0]) - 1] ?? '';
  const name = GameConfig.iosVerify ? (table === 'GiftPackage_1' ? 'IosGiftPackage' : '') : table;
  return name ? (TemplateReader.getTemplateById(name, id) as GiftRow | undefined) : undefined;
}

/**
 * The packs of each tab that are not claimed yet. While an app store reviews the game (`iosVerify`), all packs are on
 * one tab.
 */
export function giftTabs(activity: ActivityInfo): ActivityGiftItem[][] {
  const isReview = GameConfig.iosVerify;
  const tabs = new Map<number, ActivityGiftItem[]>();
  for (const [id, { status }] of activity.mapItem) {
    const row = status !== CLAIMED || isReview ? packRow(activity, id) : undefined;
    if (!row) continue;
    const state = stateOf(activity, row);
    const tab = isReview ? 0 : tabOf(id);
    tabs.set(tab, [...(tabs.get(tab) ?? []), { ...row, state }]);
  }
  const place = ({ id, subtype, state }: ActivityGiftItem) =>
    subtype === FIRST && String(id)[0] === '1' ? 0 : subtype === CLAIMABLE_FIRST && state.status === CLAIMABLE ? 1 : 2;
  return [...tabs.keys()]
    .sort((a, b) => a - b)
    .map((tab) => (isReview ? tabs.get(tab)! : tabs.get(tab)!.sort((a, b) => place(a) - place(b) || a.sort - b.sort)));
}

/**
 * Times at which packs can be bought again, with the titles of their tabs. Includes tabs whose packs are all sold out.
 */
export function renewals(activity: ActivityInfo): (readonly [tab: string, time: number])[] {
  const { refTime, weekRef } = activity.mapOtherInfo;
  const rows = [...activity.mapItem.keys()].flatMap((id) => packRow(activity, id) ?? []);
  const renewalTimes = rows
    .filter(({ paytype }) => paytype === WITH_REFRESH)
    .map(({ text_tab, time }) => [text_tab, time === DAILY ? refTime : weekRef] as const);
  return [...new Map(renewalTimes.map((one) => [one.join(), one])).values()];
}

/**
 * Finds the first pack with this `subtype`; the packs for each resource have a subtype of their own. Without a
 * `subtype`, finds the first of the packs in `ids` ("id_id").
 */
export function giftFor(
  tabs: readonly ActivityGiftItem[][],
  subtype: number | undefined,
  ids: string,
): { tab: number; at: number } | null {
  const named = splitList(ids, '_').map(Number);
  const isWanted = (gift: ActivityGiftItem) => (subtype ? gift.subtype === subtype : named.includes(gift.id));
  const tab = tabs.findIndex((gifts) => gifts.some(isWanted));
  return tab < 0 ? null : { tab, at: tabs[tab].findIndex(isWanted) };
}
