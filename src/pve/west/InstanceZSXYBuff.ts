import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { readProps } from '../../core/readProps';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';
import { listProps } from './westGuards';

const { ProtoCampaign_CampaignBuyFbWestBuffReq: BUY } = Proto.API;
const CHOOSE_FIRST_TEXT = 920004;
const OFFERS = ['com_item1', 'com_item2', 'com_item3'] as const;

/**
 * Offer after some stages (battles): the player can buy one of three buffs for stars. The buff lasts for the rest of
 * the run.
 */
export class InstanceZSXYBuff extends QF_Window<'FuBen/WestBuyBuff'> {
  /** A request has failed, so the window can be closed without a choice. */
  private canClose = false;

  constructor() {
    super('FuBen/WestBuyBuff');
    OFFERS.forEach((name, i) =>
      this.view
        .getChild(name)
        .getChild('btn_buy')
        .onClick(this, () => InstanceZSXYLogic.sendBuyFbWestBuff(i + 1)),
    );
    this.view.getChild('btn_buy').onClick(this, () => InstanceZSXYLogic.sendBuyFbWestBuff(0));
  }

  /** Opens only while the player has not answered an offer. Then he must choose before he can close the window. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const hasOpenOffer = this.run.checkBuffCanBuyTimes();
    if (!hasOpenOffer) return false;
    super.onDisplay(record);
    this.setMaskClick(false);
    this.canClose = false;
    this.update();
    GameEventManager.onMsg(BUY, this, this.onChoice, []);
    // If no choice reaches the server, the player must not be caught in this window.
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number) => {
      if (code === BUY) this.canClose = true;
    });
    GameEventManager.on(GameEventType.INSTANCE_ZSXY_UPDATE, this, this.closeIfSettled);
    return true;
  }

  /** Closes the window when a new run has begun, for example on a new day. */
  private closeIfSettled(): void {
    if (!this.run.checkBuffCanBuyTimes()) this.closeWithPopups();
  }

  /** After a choice, shows the next offer or closes the window. */
  private onChoice(): void {
    if (this.run.checkBuffCanBuyTimes()) this.view.getTransition('ani_close').play(Callback.of(this, this.update));
    else this.closeInterface();
  }

  override closeInterfaceAndRestore(): void {
    if (this.run.checkBuffCanBuyTimes() && !this.canClose) prompt(CHOOSE_FIRST_TEXT);
    else super.closeInterfaceAndRestore();
  }

  /** Shows the offer after the earliest stage whose offer the player has not answered, and the buffs that he has. */
  private update(): void {
    const { view, run } = this;
    const [stage, ...laterStages] = run.getBuffCanBuyTimes();
    if (!stage) return;
    const hasFurtherOffers = laterStages.length > 0;
    view.setPage('c_state', hasFurtherOffers);
    view.getChild('text_starNum').text = TemplateReader.getLanguageById2(Text.STARS_WON, run.getStarNum());
    const prices = splitPlaces(TemplateReader.getGameConfig(Setting.WEST_BUFF_PRICES)).map(Number);
    const buffs = splitPlaces(stage.buff);
    OFFERS.forEach((name, i) => this.drawBuff(name, buffs[i], prices[i]));
    listProps(view.getChild('lst_buffEnemy'), run.getMyBuffPropArr(), { areEnemies: false });
  }

  /** Draws a buff with its price in stars: green if the player has enough of them, otherwise red. */
  private drawBuff(name: (typeof OFFERS)[number], buffId: string, price: number): void {
    const box = this.view.getChild(name);
    const buff = TemplateReader.getTemplateById(TemplateReader.HBUFF, buffId);
    if (buff) {
      box.getChild('lod_skill').url = ResConfig.getUItemIconUrl(buff.item);
      box.getChild('text_describe').text = readProps(buff.prop).map(InstanceZSXYLogic.textPropsByNum).join(' ');
    }
    const isAffordable = price <= this.run.getStarNum();
    const color = isAffordable ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    box.getChild('text_starNum').text = TemplateReader.getLanguageById2(
      Text.STARS_WON,
      ComFunConfig.frameColor(price, color),
    );
    box.getChild('btn_buy').enabled = isAffordable;
  }

  private get run() {
    return InstanceZSXYLogic.data;
  }
}
