import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';

/** Value of `type` in a request about city offices. */
export const REQUEST_BUY_REVIVALS = 12;
const ASK_TEXT = 1106082;
const REVIVALS_PER_PURCHASE_SETTING = 506008;

/** Buys revivals for heroes who fell in fights for city offices, after asking the player. */
export function buyRevivals(): void {
  const price = ManageBasis.CityData.CityOfficer_buyTimesCoust;
  const gold = GameDataConfig.RESOURCE_ID_GOLD;
  const revivals = TemplateReader.getGameConfig(REVIVALS_PER_PURCHASE_SETTING);
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    // The question closes when the price changes.
    about: () => ManageBasis.CityData.CityOfficer_buyTimesCoust,
    content: TemplateReader.getLanguageById2(ASK_TEXT, price, revivals),
    okHandler: Callback.of(null, () => {
      const hasEnoughGold = ManageBasis.CharData.getResValue(gold) >= price;
      if (hasEnoughGold) ManageBasis.classes.CityLogic.sendCityPosCommon(REQUEST_BUY_REVIVALS, 0, null);
      else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: gold, demandNum: price });
    }),
  });
}
