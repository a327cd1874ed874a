import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { hostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { ActivitySdkNewLogic } from '../../platform/ActivitySdkNewLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { ActivityWindow } from '../ActivityWindow';
import { type SuperVipContact, superVipContact } from './superVipContact';

const CONTACTS_SETTING = 108049;
const MISSING_FOR_CODE_TEXT = 110186;
const MISSING_FOR_NUMBER_TEXT = 110222;

/** Contact of the personal customer service, for players who have recharged enough. */
export class ActivitySupVip extends ActivityWindow<'Common/Com_supvip'> {
  constructor() {
    super('Common/Com_supvip');
    const { view } = this;
    const singlePayment = ActivitySdkNewLogic.isSetSvipOneMoney();
    if (singlePayment) view.getChild('text_num1').text = String(singlePayment);
    view.getChild('text_single').visible = !!singlePayment;
    view.getChild('btn_go').onClick(this, () => ManageBasis.PanelManage.JumpRecharge(this));
    view.getChild('btn_copy').onClick(this, this.copy, ['text_KXnumber']);
    view.getChild('text_Quillonumber').onClick(this, this.copy, ['text_Quillonumber']);
    view.getChild('btn_see').onClick(this, () => openPanel(PanelManageIdx.COM_CODE_SHOW, { param: this.codePicture }));
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    if (!super.onDisplay(record)) return false;
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRechargeInfoReq, this.binding, this.binding.refreshView);
    return true;
  }

  /**
   * Shows the contact, which is a QR code or a number. The contact is hidden until the player has recharged enough, in
   * all or in a single payment.
   */
  refresh(): void {
    const contacts = TemplateReader.getGameConfig(CONTACTS_SETTING);
    const contact = superVipContact(contacts, hostPage.testchannel, CharData.vipExp);
    const isUnlocked = contact.remaining <= 0 || hasPaidEnoughAtOnce();
    const { view } = this;
    view.setPage('c_plat', contact.look);
    view.setPage('c_recharge', isUnlocked);
    view.getChild('lod_bg').url = ResConfig.getActivityOpenBg2('supvip.png');
    view.getChild('text_num').text = String(contact.threshold);
    view.getChild('btn_see').visible = isUnlocked && contact.isCode;
    view.getChild('btn_copy').visible = isUnlocked && !contact.isCode;
    if (contact.isCode) this.showCode(contact, isUnlocked);
    else this.showNumber(contact, isUnlocked);
  }

  /**
   * Shows the QR code instead of a number. Until the player has recharged enough, shows the missing amount and a
   * picture of the customer service instead.
   */
  private showCode({ remaining }: SuperVipContact, isUnlocked: boolean): void {
    const { view } = this;
    view.getChild('text_KXnumber').text = '';
    view.getChild('lod_des').url = isUnlocked ? this.codePicture : '';
    view.getChild('text_des').text = isUnlocked
      ? ''
      : TemplateReader.getLanguageById2(MISSING_FOR_CODE_TEXT, remaining);
    const [pictureBesideCode, pictureBesideNumber] = [view.getChild('lod_kefu'), view.getChild('lod_kefu1')];
    pictureBesideCode.url = isUnlocked ? '' : this.servicePicture;
    pictureBesideNumber.url = '';
  }

  /**
   * Shows the number instead of a QR code. Until the number is unlocked, shows only asterisks and how much the player
   * must still recharge.
   */
  private showNumber({ text: number, remaining }: SuperVipContact, isUnlocked: boolean): void {
    const { view } = this;
    view.getChild('text_KXnumber').text = isUnlocked ? number : '*'.repeat(number.length);
    view.getChild('lod_des').url = '';
    view.getChild('text_des').text = isUnlocked
      ? ''
      : TemplateReader.getLanguageById2(MISSING_FOR_NUMBER_TEXT, remaining);
    const [pictureBesideCode, pictureBesideNumber] = [view.getChild('lod_kefu'), view.getChild('lod_kefu1')];
    pictureBesideCode.url = '';
    pictureBesideNumber.url = this.servicePicture;
  }

  // Each distribution channel (platform that offers the game) has its own pictures

  private get codePicture(): string {
    return `${ResConfig.SVIP_URL}pay_${hostPage.testchannel}.png`;
  }

  private get servicePicture(): string {
    return `${ResConfig.SVIP_URL}${hostPage.testchannel}.jpg`;
  }

  private copy(name: 'text_KXnumber' | 'text_Quillonumber'): void {
    ManageBasis.SdkProcess.setClipboardData(this.view.getChild(name).text);
  }
}

/** Whether the player has made a single payment that is large enough. The host page may set no such amount. */
function hasPaidEnoughAtOnce(): boolean {
  const sufficientPayment = ActivitySdkNewLogic.isSetSvipOneMoney();
  return sufficientPayment !== false && RechargeLogic.isExceedIngots(sufficientPayment);
}
