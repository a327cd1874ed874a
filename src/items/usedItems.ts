import { prompt } from '../core/prompt';
import { BagData } from './BagData';
import { Callback } from '../engine/Callback';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { ObtainItemDialogData } from '../ui/widgets/ObtainItemDialogData';
import { PanelManageIdx } from '../core/PanelManageIdx';
import type { Reply } from '../proto/Proto';
import { TemplateReader } from '../core/TemplateReader';
import { isBuildAutoCreateItem } from './automaticBuilding';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';

// What the client shows after the player has used an item: a message, the way to a monster that it has called, or rewards.

const USED_TEXT = 110105;
const GO_TO_MONSTER_TEXT = 110100;
const BOUGHT_AND_USED_TEXT = 105785;
const BOUGHT_AND_USED_ONE_TEXT = 713070;
const TRADED_TEXT = 110208;
/** Values of `funid` for items that call a monster to the field map. */
const CALLS_MONSTER: readonly number[] = [GameDataConfig.ITEM_USE_FUNID_110, GameDataConfig.ITEM_USE_FUNID_114];
/** Value of `funid` for items that exchange souls of one hero for those of another. */
const EXCHANGES_SOULS = GameDataConfig.ITEM_USE_FUNID_15;
/** First and last value of `funid` for items that strengthen heroes. Between them is also one of `CALLS_MONSTER`. */
const FIRST_HERO_BUFF = GameDataConfig.ITEM_USE_FUNID_111;
const LAST_HERO_BUFF = GameDataConfig.ITEM_USE_FUNID_115;
/** In place of `funid`, for items that are not made to be used. */
const NO_EFFECT = 0;

type ReceivedItem = Reply<'ProtoItem_ItemUseItemReq'>['itemInfo'][number];

/** Shows the effect of a used item. `wasBought` is true if the item was bought to be used at once. */
export function showUsedItem(usedItem: number, wasBought: boolean, receivedItems: readonly ReceivedItem[]): void {
  const rewards = new ObtainItemDialogData();
  for (const item of receivedItems) {
    const isEquipment = !!item.propStr;
    if (isEquipment) rewards.aryEquip.push(item);
    else rewards.item.push(rewardText(item));
  }
  if (isBuildAutoCreateItem(usedItem)) showAutomaticBuilding(usedItem, wasBought, rewards);
  showUse(usedItem, rewards);
}

/** Reward text of an item that the player gets. The field "1" at its end means that he already had this reward. */
function rewardText({ itemType, itemId, num: count, owned }: ReceivedItem) {
  const text = `${itemType || GameDataConfig.COST_TYPE_ITEM}:${itemId}:${num(count)}`;
  return owned === 1 ? `${text}:1` : text;
}

const isPanelOpen = (panel: PanelManageIdx) => !!ManageBasis.PanelManage.getPanelById(panel, false)?.parent;

/** Reports that an item has started automatic building. */
function showAutomaticBuilding(item: number, wasBought: boolean, rewards: ObtainItemDialogData): void {
  if (wasBought) {
    const hasMore = BagData.inst.getItemNum(item) > 0;
    prompt(hasMore ? BOUGHT_AND_USED_ONE_TEXT : BOUGHT_AND_USED_TEXT);
    return;
  }
  prompt(USED_TEXT);
  if (!isPanelOpen(PanelManageIdx.BUILD_AUTO_CREATE_RESULT))
    ManageBasis.PanelManage.showPanel(PanelManageIdx.BUILD_AUTO_CREATE_RESULT, rewards);
}

/** Asks whether to go to the monster that an item has called. */
function offerWayToMonster(usedItem: number): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    content: TemplateReader.getLanguageById(GO_TO_MONSTER_TEXT),
    okHandler: Callback.of(null, jumpMonster, [usedItem]),
  });
}

/** Shows the effect of a used item: a message, the way to a monster that it has called, or the rewards. */
function showUse(usedItem: number, rewards: ObtainItemDialogData): void {
  const row = TemplateReader.getTemplateById('Item', usedItem);
  const effect = Number(row?.type) === GameDataConfig.ITEM_TYPE_USE ? Number(row?.funid) : NO_EFFECT;
  const strengthensHeroes = effect >= FIRST_HERO_BUFF && effect <= LAST_HERO_BUFF;
  if (CALLS_MONSTER.includes(effect)) offerWayToMonster(usedItem);
  else if (strengthensHeroes) prompt(USED_TEXT);
  else {
    // After the message, the new souls are shown as rewards.
    if (effect === EXCHANGES_SOULS) prompt(TRADED_TEXT);
    openRewards(rewards);
  }
}

function openRewards(rewards: ObtainItemDialogData): void {
  const hasRewards = rewards.item.length > 0 || rewards.aryEquip.length > 0;
  // The warehouse shows the new stock itself.
  if (hasRewards && !isPanelOpen(PanelManageIdx.WAREHOUSE_DLG))
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, rewards);
}

/** Leads the player to the monster on the field map that this item has called. */
function jumpMonster(itemId: number): void {
  ManageBasis.PanelManage.Jump('4:0', `ResourceJumpSpecialID:3_${itemId}`);
}
