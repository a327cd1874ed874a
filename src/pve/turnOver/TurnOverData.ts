import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { allCardsPrice } from './turnOverRules';

export class TurnOverData {
  /** Price in gold of all cards in `offers` offers. */
  static getAllCost(offers = 1): number {
    return allCardsPrice(TemplateReader.getGameConfig(Setting.CARD_PRICES), ActivityPrivilegeLogic.isRYTX(), offers);
  }
}
