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

/** A digit of a pack's id names its table, the next one its tab. */
function packRow(activity: ActivityInfo, id: number): GiftRow | undefined {
  const table = tablesOf(activity)[Number(String(id)[0]) - 1] ?? '';
  const name = GameConfig.iosVerify ? (table === 'GiftPackage_1' ? 'IosGiftPackage' : '') : table;
  return name ? (TemplateReader.getTemplateById(name, id) as GiftRow | undefined) : undefined;
}

/** The packs of each tab that are not taken yet. App stores that review the game see all of them at once. */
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

/** When packs can be bought again, with the title of their tab: also of tabs whose packs are all taken. */
export function renewals(activity: ActivityInfo): (readonly [tab: string, time: number])[] {
  const { refTime, weekRef } = activity.mapOtherInfo;
  const rows = [...activity.mapItem.keys()].flatMap((id) => packRow(activity, id) ?? []);
  const all = rows
    .filter(({ paytype }) => paytype === WITH_REFRESH)
    .map(({ text_tab, time }) => [text_tab, time === DAILY ? refTime : weekRef] as const);
  return [...new Map(all.map((one) => [one.join(), one])).values()];
}

/** The first pack that helps with a resource, or one of those that are named, "id_id". */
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
