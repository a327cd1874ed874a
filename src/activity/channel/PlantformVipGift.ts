/*
 * Lists platform gifts by kind, together with a level number and buttons to the platform's page
 * and the recharge panel. Opening the page or an activity event runs `refresh`, which sets the
 * number and then lets the base class draw tabs and rows.
 */
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { ActivitySdkNewLogic } from '../../platform/ActivitySdkNewLogic';
import { ActivitySDKType } from '../../platform/ActivitySDKType';
import { GiftStatus } from '../../platform/giftStatus';
import { PlantformGiftList } from './PlantformGiftList';
import type { Gift } from './PlantformPage';

/** Value of `type` for gifts that can be claimed only in the "game box", the platform's own program. */
const BOX_GIFT = 8;

/** Gifts for VIP levels on the platform. */
export class PlantformVipGift extends PlantformGiftList {
  constructor() {
    super('Com_PlatVIP');
    this.view
      .getChild('btn_guanwang')
      .onClick(this, () => ActivitySdkNewLogic.clickJumpByType(Number(this.title.type)));
    this.view.getChild('btn_goRecharge').onClick(this, () => openPanel(PanelManageIdx.RECHARGE_DLG));
  }

  /**
   * Without a `tempMap` entry the number stays blank.
   */
  protected override refresh(): void {
    this.view.getChild('text_lvNum').text = String(
      ActivitySdkNewLogic.inst.tempMap.get(String(ActivitySDKType.VIP)) ?? '',
    );
    super.refresh();
  }

  /**
   * Checks the kind of the tab being drawn, not of the selected one.
   */
  protected override renderSubTab(index: number, tab: UiComponent): void {
    super.renderSubTab(index, tab);
    tab.showRedPoint(this.gifts(this.subTitles[index].type).some((gift) => gift.order === GiftStatus.CLAIMABLE));
  }

  /**
   * For these, `press` shows a message outside the box instead of claiming.
   */
  protected onlyInBox(gift: Gift): boolean {
    return Number(gift.row.type) === BOX_GIFT;
  }
}
