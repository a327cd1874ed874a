import { openPanel } from '../../core/openPanel';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiObject } from '../../engine/ui/UiObject';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameConfig } from '../../core/GameConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { ResourceStrip } from '../framework/ComponentBasis';
import { STORED_RESOURCES, StaminaTip, capacityOf } from './resourceLimits';

/** Tab of the tavern's shop that sells a recruitment token, by the token's id. */
const SHOP_TAB_OF_TOKEN: Record<number, string> = {
  [GameDataConfig.RESOURCE_ID_JIU_HUI_JUAN]: '0',
  [GameDataConfig.RESOURCE_ID_PUB_GOD]: '2',
  [GameDataConfig.RESOURCE_ID_PUB_HERORECUIT]: '4',
};
const CHANGE_OFFSET_Y = 30;
/**
 * Panel whose resource bars already leave room at the right, where some apps draw their own buttons over the client.
 */
const PANEL_WITH_ROOM = 'Common:Force_Dispatch';
/** What the player has tapped. */
enum Tapped {
  AMOUNT,
  ADD_BUTTON,
}
/** Resources that are bought with real money. */
const PAID_RESOURCES: readonly number[] = [GameDataConfig.RESOURCE_ID_GOLD, GameDataConfig.RESOURCE_ID_COLOR_GOLD];

/**
 * Shows the player's amount of one resource, for example at the upper edge of the screen. A tap opens a window in which
 * the player can get more of it. Stored resources, such as wood, also show how full the warehouse is, and stamina shows
 * when the player gets the next point.
 *
 * `update` draws the bar. When the amount has changed, `eventUpdateRes` first lets the difference float away from it.
 */
export class ResShow extends UiComponent implements ResourceStrip {
  m_comBase: UiComponent<'MainInterface/Com_ResShow'>;
  /** The amount that `update` has shown last. */
  private shownAmount = 0;
  /** Only the bar for stamina opens this tip. */
  private readonly staminaTip: StaminaTip;

  /** `component` is a bar that the panel `owner` already has. Without it, a new one is created. */
  constructor(
    readonly m_resID: number,
    component: UiComponent | null = null,
    owner: UiObject | null = null,
  ) {
    super();
    if (component) {
      if (ManageBasis.CharData?.isSmallGame() && owner?.name !== PANEL_WITH_ROOM)
        component.x -= SysGameConfig.QL_GAME_CLOSE_DIF;
      this.m_comBase = component as UiComponent<'MainInterface/Com_ResShow'>;
    } else {
      this.m_comBase = this.addChild(UiPackage.createComponent('MainInterface/Com_ResShow')!);
      this.setSize(this.m_comBase.width, this.m_comBase.height);
    }
    this.staminaTip = new StaminaTip(this.m_comBase);
    this.childNamed('icon').icon = ResConfig.getMainInterfaceRes(m_resID);
    this.m_comBase.onClick(this, (event: PointerInfo) => this.onClickJump(event, Tapped.AMOUNT));
    this.childNamed('img_add')?.onClick(this, (event: PointerInfo) => this.onClickJump(event, Tapped.ADD_BUTTON));
  }

  /** Shows the amount and keeps it up to date while the bar is visible. */
  onDisplay(): boolean {
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, this.eventUpdateRes);
    GameEventManager.on(GameEventType.BAG_UPDATE, this, this.onBag);
    GameEventManager.on(GameEventType.PROPERTYS_LOGIC_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(GameEventType.PLAYER_COLOR_GOLD_SWITCH, this, this.showColorGold);
    this.showColorGold();
    // The player cannot buy more of these resources if payments are off.
    const add = this.childNamed('img_add');
    if (add && PAID_RESOURCES.includes(this.m_resID)) add.visible = !SysGameConfig.NOSHOWPAYFLAG;
    this.update();
    return true;
  }

  onHide(): void {
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
    // A panel may have added this child.
    this.m_comBase.findChild('name_tween_text' as string)?.dispose();
    this.staminaTip.close();
  }

  onDestroy(): void {
    this.onHide();
  }

  setType(page: number): void {
    this.m_comBase.setPage('c_type', page);
  }

  /** Shows the amount. Stamina and stored resources also have a bar with the most that the player can have. */
  update(): void {
    const max = capacityOf(this.m_resID);
    const amount = this.amount;
    this.shownAmount = amount;
    const bar = this.childNamed('bar_value');
    if (bar) {
      bar.visible = this.isStamina || STORED_RESOURCES.includes(this.m_resID);
      bar.max = max;
      bar.value = amount;
    }
    const text = ComFunConfig.frameValue(amount);
    this.childNamed('text_value').text = this.isStamina ? `${text}/${ComFunConfig.frameValue(max)}` : text;
    const isFull = max > 0 && amount >= max;
    this.m_comBase.setPage('c_colour', isFull);
    this.timeUpdate();
  }

  /** Called when an attribute of the player has changed. Several changes in one frame are shown as one difference. */
  eventUpdateRes(changed?: { resID: number }): void {
    // The VIP level decides how much stamina the player can have.
    if (this.isStamina && changed?.resID === SysGameConfig.PLAYER_ATTR_VIPLV) this.update();
    else if (this.amount !== this.shownAmount) timer.callLater(this, this.showDifference);
  }

  /** Shows the new amount, and a text such as "+500" that floats away from it. */
  private showDifference(): void {
    const difference = this.amount - this.shownAmount;
    if (!difference) return;
    const text = this.childNamed('text_value') as UiObject;
    ManageBasis.TweenEffect?.createResValueUpdate(difference, text.x, text.y + CHANGE_OFFSET_Y, this.m_comBase);
    this.update();
  }

  /** Called every second, because the tip about stamina shows times. */
  timeUpdate(): void {
    this.staminaTip.update();
  }

  private get isStamina(): boolean {
    return this.m_resID === GameDataConfig.RESOURCE_ID_TI_LI;
  }

  private get amount(): number {
    if (this.m_resID === GameDataConfig.RESOURCE_ID_PAY_CARD)
      return ManageBasis.classes.BagData.inst.getItemNum(this.m_resID);
    return ManageBasis.CharData.getResValue(this.m_resID);
  }

  private childNamed(name: string): any {
    return this.m_comBase.findChild(name);
  }

  private onBag(): void {
    this.eventUpdateRes();
  }

  /** The server decides whether this kind of gold is in use. While an app store reviews the client, it is visible. */
  private showColorGold(): void {
    if (this.m_resID !== GameDataConfig.RESOURCE_ID_COLOR_GOLD) return;
    this.m_comBase.visible = GameConfig.iosVerify || ManageBasis.CharData.isColorGoldSwitch();
  }

  /** Opens the window in which the player can get more of the resource. */
  private onClickJump(event: PointerInfo, tapped: Tapped): void {
    event.stop();
    GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    const id = this.m_resID;
    const isSoldForMoney =
      id === GameDataConfig.RESOURCE_ID_GOLD || (id === GameDataConfig.RESOURCE_ID_COLOR_GOLD && !GameConfig.iosVerify);
    if (STORED_RESOURCES.includes(id)) {
      openPanel(PanelManageIdx.WAREHOUSE_DLG, { resID: id });
    } else if (isSoldForMoney) {
      openPanel(PanelManageIdx.RECHARGE_DLG);
    } else if (this.isStamina) {
      // Only the add button offers more stamina.
      if (tapped === Tapped.ADD_BUTTON)
        openPanel(PanelManageIdx.RMAP_SHOW_CHANGE, { itemID: SysGameConfig.RESOU_MAP_STAMINA_ID });
      else this.staminaTip.show();
    } else if (SHOP_TAB_OF_TOKEN[id]) {
      openPanel(PanelManageIdx.PUB_SHOP, { param: SHOP_TAB_OF_TOKEN[id] });
    } else {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: id });
    }
  }
}
