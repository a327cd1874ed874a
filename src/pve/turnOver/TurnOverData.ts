import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { allCardsPrice } from './turnOverRules';

export class TurnOverData {
  /** Price in gold for turning over all cards of `offers` offers. An offer has five cards. */
  static getAllCost(offers = 1): number {
    return allCardsPrice(TemplateReader.getGameConfig(Setting.CARD_PRICES), ActivityPrivilegeLogic.isRYTX(), offers);
  }
}
