import { GameDataConfig } from '../../core/GameDataConfig';
import { askHostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { Membership } from '../../platform/PlayerVipInfoData';
import { VipStatus } from '../../platform/vipStatus';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type ChannelRow, claim } from './channelActivity';

// Rows with gifts for members of the host platform (`ActivityKXBlueVip`).

/** Pages of the controller `c_type` of the buttons that open the platform's shop. */
enum ButtonLook {
  BLUE,
  BLUE_SUPER,
  YELLOW,
}

/** Pages of the controller `c_get`: what the player can do about a daily gift. */
enum DailyGift {
  BUY_SUPER,
  BUY_YEARLY,
  BUY_MEMBERSHIP,
  CLAIM,
  CLAIMED,
}

/** The purchase that a daily gift offers, by the membership that it requires. */
const OFFERED_MEMBERSHIPS: Record<string, DailyGift> = {
  [Membership.NORMAL]: DailyGift.BUY_MEMBERSHIP,
  [Membership.SUPER]: DailyGift.BUY_SUPER,
  [Membership.YEARLY]: DailyGift.BUY_YEARLY,
};

interface MemberGift {
  row: ChannelRow;
  status: VipStatus;
  activityId: number;
  /** Whether the gift is for "yellow" memberships. Otherwise it is for "blue" ones. */
  isYellow: boolean;
}

export const buttonLook = (isYellow: boolean): ButtonLook => (isYellow ? ButtonLook.YELLOW : ButtonLook.BLUE);

/** Opens the platform's shop for memberships, which calls back after a purchase. */
export function buyMembership(): void {
  askHostPage('openBlue', () => ManageBasis.SdkProcess.GetBlueVipInfoSucess());
}

/**
 * Draws a gift that members get for reaching a level. Other players see a button that buys a membership. Members below
 * the level see one that shows where to get experience.
 */
export function renderLevel(item: UiComponent, gift: MemberGift): void {
  item.setPage('c_state', gift.status);
  item.getChild('title').text = gift.row.desc ?? '';
  fillRow(item, gift);
  drawBuyButton(item, item.getChild('btn_get'), buttonLook(gift.isYellow));
  const showExperienceSources = () => {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
      itemID: GameDataConfig.RESOURCE_ID_EXP,
      param: TemplateReader.getLanguageById(Text.PLAYER_LEVEL_FIRST),
    });
  };
  item.getChild('btn_up').offAll(item).onClick(item, showExperienceSources);
}

/** Draws a daily gift. A player without the membership that it requires sees a button that buys this membership. */
export function renderDaily(item: UiComponent, gift: MemberGift): void {
  item.setPage('c_get', dailyGiftPage(gift));
  item.getChild('title').text = gift.row.name ?? '';
  fillRow(item, gift);
  // The controller `c_get` shows only one of these buttons: for a super, a yearly or any membership.
  drawBuyButton(item, item.getChild('btn_buy1'), gift.isYellow ? ButtonLook.YELLOW : ButtonLook.BLUE_SUPER);
  drawBuyButton(item, item.getChild('btn_buy2'), buttonLook(gift.isYellow));
  drawBuyButton(item, item.getChild('btn_buy3'), buttonLook(gift.isYellow));
}

/** `power` lists the memberships that a gift allows. If there are several, the first one is offered. */
function dailyGiftPage({ row: { power }, status }: MemberGift): DailyGift {
  if (status === VipStatus.CLAIMABLE) return DailyGift.CLAIM;
  if (status === VipStatus.TAKEN) return DailyGift.CLAIMED;
  const [membership] = (power ?? '').split(',');
  return OFFERED_MEMBERSHIPS[membership] ?? DailyGift.BUY_MEMBERSHIP;
}

function drawBuyButton(item: UiComponent, button: UiComponent, look: ButtonLook): void {
  button.setPage('c_type', look);
  button.offAll(item).onClick(item, buyMembership);
}

/** Draws the rewards of a gift, and the button that claims them. */
function fillRow(item: UiComponent, { row, status, activityId }: MemberGift): void {
  fillRewards(item.getChild('lst_item'), row.rewards);
  item
    .getChild('btn_add')
    .offAll(item)
    .onClick(item, () => {
      if (status === VipStatus.CLAIMABLE) claim(activityId, row.id);
    });
}
