import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { AutoState } from '../AutoState';
import { PlayerGroupsData, isSlotOpen } from '../PlayerGroupsData';
import { PlayerGroupsLogic } from '../PlayerGroupsLogic';
import { showLocked, slotPrice } from './citySlots';
import { Force_AutoBase } from './Force_AutoBase';
import { drawCityGroup, drawEmpty, type Slot } from './slots';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const ASK_UNLOCK_TEXT = 1106038;
const UNLOCK_PREVIOUS_FIRST_TEXT = 1106039;

/** Page of the troop window for the automatic city war: groups wait in cities and join their wars. */
export class Force_AutoCity extends Force_AutoBase {
  readonly autoType = AutoState.CITY;
  protected readonly panel = PanelManageIdx.FORCE_AUTO_CITY;
  private readonly groupsMaxNum = 5;

  protected slots() {
    const { inst } = PlayerGroupsData;
    return {
      groups: inst.cityWarGroups,
      most: inst.getAutoMaxNum(AutoState.CITY),
      shown: this.groupsMaxNum,
    };
  }

  /** Draws a slot: locked, empty, or with a group and a button that recalls it. */
  protected onItemRenderer(index: number, slot: Slot): void {
    const group = this.slotGroups[index];
    slot.getChild('btn_click').offAll(this).onClick(this, this.onClickGroup, [index]);
    if (!isSlotOpen(index)) showLocked(slot, index);
    else if (!group) drawEmpty(slot);
    else {
      drawCityGroup(slot, group);
      slot
        .getChild('btn_delete')
        .offAll(this)
        .onClick(this, () => PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]));
    }
  }

  /** Called when the player taps a slot: opens the orders of its group, or offers to unlock the slot. */
  private onClickGroup(index: number): void {
    if (!isSlotOpen(index)) {
      this.offerSlot(index);
      return;
    }
    const group = this.slotGroups[index];
    openPanel(PanelManageIdx.FORCE_AUTO_CITY, group ? { groupsArr: [group] } : {});
  }

  /** Offers a locked slot for gold. Slots are unlocked one after the other. */
  private offerSlot(index: number): void {
    const isPreviousLocked = index > 0 && !isSlotOpen(index - 1);
    if (isPreviousLocked) {
      prompt(UNLOCK_PREVIOUS_FIRST_TEXT);
      return;
    }
    const price = slotPrice(index);
    if (!price) {
      // The slot is not for sale: it opens at a certain player level, which the prompt names.
      FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.TROOPS_AUTO_CW_SLOT + index);
      return;
    }
    if (CharData.gold < price) {
      const missing = { itemID: GameDataConfig.RESOURCE_ID_GOLD, demandNum: price };
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, missing);
      return;
    }
    const buySlot = () => ManageBasis.PlayerLogic.sendPlayerComRwdSign('autoGroupUnLock', String(index));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_UNLOCK_TEXT, [price]),
      okHandler: Callback.of(null, buySlot),
    });
  }

  protected recall(): void {
    PlayerGroupsLogic.sendCancelAutoGroupsReq(this.atuoCityGroupsArr.map(({ nUID }) => nUID));
  }
}
