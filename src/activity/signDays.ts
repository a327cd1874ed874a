import { dayOfRun } from '../core/day';
import { GameDataConfig } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { Text } from '../core/texts';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showPrice } from '../ui/widgets/costLine';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE, CLAIMED } from './ActivityItemInfo';
import { firstRows } from './activityRows';
import { type RowState, stateOf } from './rowStates';
import { showTroop } from './showTroop';

// Activities with one reward a day. Missed days can be claimed later for gold.

const { COST_TYPE_HERO, COST_TYPE_ARMY, COST_TYPE_ITEM, RESOURCE_ID_GOLD } = GameDataConfig;

/** Pages of the controller `c_type`. */
enum RewardPage {
  ITEM,
  FIGURE,
}

/** States of a day. The values are the states of the UI controller `cState` in the component that shows the day. */
export enum DayState {
  COMING,
  /** Can be claimed today for free. */
  SIGN,
  SIGNED,
  /** Can still be claimed, for gold. */
  MISSED,
}

/** Number of the current day, from 1. */
export const dayOfActivity = ({ startTime }: ActivityInfo): number => dayOfRun(startTime, CharData.time);

/** The days of a festival. The server sends their states by day number, but claims need the row id (`award`). */
export const festivalDays = (activity: ActivityInfo): (RowState & { award: number })[] =>
  firstRows(activity, activity.worldLv).map((row) => ({
    ...stateOf(activity, { ...row, id: Number(row.day) }),
    award: row.id,
  }));

/** State of a day; `today` is the number of the current day. */
export function dayState({ status, id }: Pick<RowState, 'status' | 'id'>, today: number): DayState {
  if (status === CLAIMED) return DayState.SIGNED;
  if (status === CLAIMABLE || id === today) return DayState.SIGN;
  return id > today ? DayState.COMING : DayState.MISSED;
}

/** Draws a day with its reward, and the price for claiming the reward later. */
export function drawSignDay(
  label: UiOf<'Activity/sign_day'>,
  day: RowState,
  state: DayState,
  price: number,
  claim: () => void,
): void {
  label.setPage('cState', state);
  drawReward(label, String(day.row.rewards));
  label.text = TemplateReader.getLanguageById2(Text.DAY, day.id);
  label.getChild('text_name').text = String(day.row.desc);
  showPrice(label.getChild('com_cost'), `${COST_TYPE_ITEM}:${RESOURCE_ID_GOLD}:${price}`);
  label.offAll(label);
  label.onClick(label, () => onClickSign(day, state, price, claim));
}

/** Shows a reward, "type:id:count": a hero or troop type as a picture, an item as an icon. */
function drawReward(label: UiOf<'Activity/sign_day'>, reward: string): void {
  const [type, id] = reward.split(':').map(Number);
  const isItem = type === COST_TYPE_ITEM;
  const isTroop = type === COST_TYPE_ARMY;
  label.setPage('c_type', isItem ? RewardPage.ITEM : RewardPage.FIGURE);
  const figure = label.getChild('com_hero');
  figure.setPage('c_type', isTroop);
  if (isItem) ComSlot.setComSlot(label.getChild('btn_item'), reward);
  else figure.getChild('lod_hero').url = isTroop ? ResConfig.getArmyPicUrl(id, 'b') : ResConfig.getHeroPicUrl(id, 'a');
}

/** Claims the reward of the tapped day. If it cannot be claimed, its details are shown. */
function onClickSign({ row }: RowState, state: DayState, price: number, claim: () => void): void {
  if (state === DayState.MISSED && CharData.isShortOfGold(price)) return;
  if (state === DayState.SIGN || state === DayState.MISSED) claim();
  else showPrize(String(row.rewards));
}

/** Shows details of an item, a hero or a troop type. */
export function showPrize(reward: string): void {
  const [type, id, count] = reward.split(':').map(Number);
  if (type === COST_TYPE_HERO) openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true });
  else if (type === COST_TYPE_ARMY) showTroop(id);
  else ComSlot.ShowItemInfo(type, id, count);
}
