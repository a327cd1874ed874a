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

  private get run() {
    return InstanceZSXYLogic.data;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!this.run.checkBuffCanBuyTimes()) return false;
    super.onDisplay(record);
    this.setMaskClick(false);
    this.canClose = false;
    this.update();
    GameEventManager.onMsg(BUY, this, this.onChoice, []);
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

  private onChoice(): void {
    if (this.run.checkBuffCanBuyTimes()) this.view.getTransition('ani_close').play(Callback.of(this, this.update));
    else this.closeInterface();
  }

  override closeInterfaceAndRestore(): void {
    if (this.run.checkBuffCanBuyTimes() && !this.canClose) prompt(CHOOSE_FIRST_TEXT);
    else super.closeInterfaceAndRestore();
  }

  private update(): void {
    const { view, run } = this;
    const [stage, ...more] = run.getBuffCanBuyTimes();
    if (!stage) return;
    const stars = run.getStarNum();
    const prices = splitPlaces(TemplateReader.getGameConfig(Setting.WEST_BUFF_PRICES)).map(Number);
    view.setPage('c_state', more.length ? 1 : 0);
    view.getChild('text_starNum').text = TemplateReader.getLanguageById2(Text.STARS_WON, stars);
    const buffs = splitPlaces(stage.buff);
    OFFERS.forEach((name, i) => {
      const box = view.getChild(name);
      const buff = TemplateReader.getTemplateById(TemplateReader.HBUFF, buffs[i]);
      if (buff) {
        box.getChild('lod_skill').url = ResConfig.getUItemIconUrl(buff.item);
        box.getChild('text_describe').text = readProps(buff.prop).map(InstanceZSXYLogic.textPropsByNum).join(' ');
      }
      const isAffordable = prices[i] <= stars;
      box.getChild('text_starNum').text = TemplateReader.getLanguageById2(
        Text.STARS_WON,
        ComFunConfig.frameColor(
          prices[i],
          isAffordable ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor,
        ),
      );
      box.getChild('btn_buy').enabled = isAffordable;
    });
    listProps(view.getChild('lst_buffEnemy'), run.getMyBuffPropArr(), false);
  }
}
