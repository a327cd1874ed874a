import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SentTexts } from '../core/SentTexts';
import { SysGameConfig } from '../core/SysGameConfig';
import { rankName } from '../core/names';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { KingGift } from './giftRules';
import { MinisterLogic } from './MinisterLogic';
import { PalaceData } from './PalaceData';
import { forgetRequest, sendGetBaseFactionKingTreasureInfo } from './treasureRequests';
import { isShowGTPop } from './palaceDots';
import { sendGetWorship } from './respectRequests';

const { API } = Proto;
const E = GameEventType;
const RISES_TO_TEXT = 1106057;
const MESSAGE_SENT_TEXT = 1106072;

/** Key under which an unsent message to the king is kept. A new king has a key of his own. */
export const kingMessageKey = (): string => `message to king ${MinisterLogic.inst.getKingPlayerUid()}`;

interface Change {
  resID: number;
  lastValue: number;
  value: number;
}

/**
 * Requests of the palace and their replies: the powers of the posts, and what players and the king do for each other.
 * Players pay their respects and send the king a message each day; the king favours a few officers, which raises their
 * rank. `PalaceData` keeps what arrives.
 */
export class PalaceLogic {
  static receiveLogin(): void {
    GameEventManager.on(E.PLAYER_ATTR_UPDATE_SPECIFY, PalaceLogic, PalaceLogic.eventPlayerAttrUpdate);
    GameEventManager.on(E.RMAP_MAINTAIN_STATE_OPEN, PalaceLogic, sendGetBaseFactionKingTreasureInfo);
    GameEventManager.on(E.EVERY_DAY_RESET, PalaceLogic, PalaceLogic.everyDayReset);
  }

  static clearData(): void {
    forgetRequest();
    GameEventManager.offAllCaller(PalaceLogic);
  }

  /** Requests the powers of the court as soon as the player reaches the level that unlocks them. */
  private static eventPlayerAttrUpdate({ resID, lastValue, value }: Change): void {
    const unlockLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.PALACE_MINISTER_INFORATION);
    const isLevel = resID === SysGameConfig.PLAYER_ATTR_LV;
    if (isLevel && lastValue < unlockLevel && unlockLevel <= value) PalaceLogic.sendeGetMinisterPowerUp(0);
  }

  private static everyDayReset(): void {
    sendGetWorship();
    PalaceLogic.sendCityPosKingGift(KingGift.ALL);
  }

  // Powers of the posts

  /**
   * Raises the player's own level in the power of the post with the id `item`. With 0 the client only requests the
   * levels.
   */
  static sendeGetMinisterPowerUp(item: number): void {
    Requests.send(API.ProtoMinister_MinisterPowerUpgradeReq, { item }, { once: item });
  }

  static recveGetMinisterPowerUp(reply: Reply<'ProtoMinister_MinisterPowerUpgradeReq'>): void {
    PalaceData.inst.setBaseMinisterPowerInfo(reply);
    GameEventManager.event(E.PALACE_MINISTER_UPSTAR, reply);
  }

  static sendeGetMinisterPowerActivate(): void {
    Requests.send(API.ProtoMinister_MinisterPowerActivateReq, {}, { once: true });
  }

  static recveGetMinisterPowerActivate(reply: Reply<'ProtoMinister_MinisterPowerActivateReq'>): void {
    PalaceData.inst.setBaseMinisterPowerAct(reply);
    GameEventManager.event(E.PALACE_MINISTER_UPSTAR);
  }

  // Respects, favours and messages to the king

  static sendCityPosKingGift(type: KingGift, pms = ''): void {
    Requests.send(API.ProtoCityPos_CityPosKingGiftReq, { type, pms }, { once: type !== KingGift.ALL && type });
  }

  /** Sends the player's daily message to the king. */
  static sendMessageToKing(text: string): void {
    SentTexts.send(
      API.ProtoCityPos_CityPosKingGiftReq,
      { type: KingGift.MESSAGE, pms: text },
      { place: kingMessageKey(), text, once: KingGift.MESSAGE },
    );
  }

  /** Stores respects, favours and messages to the king, and confirms to the player what he has just done. */
  static recveCityPosKingGift(reply: Reply<'ProtoCityPos_CityPosKingGiftReq'>): void {
    const { type } = reply;
    const changedOfficers = PalaceData.inst.GraceData.store(reply);
    const mayHaveNews = type === KingGift.ALL || type === KingGift.FAVOUR;
    // Shows the button for news on the main page.
    if (mayHaveNews && isShowGTPop()) GameEventManager.event(E.PALACE_VISIT_GT_POP);
    for (const { playerUid, posLv: newRank } of changedOfficers) {
      // The king sees to which rank his favour has raised the officer. An officer sees that his message has arrived.
      if (type === KingGift.FAVOUR) prompt(RISES_TO_TEXT, rankName(newRank));
      if (type === KingGift.MESSAGE && playerUid === CharData.playerUid) prompt(MESSAGE_SENT_TEXT);
    }
    GameEventManager.event(E.PALACE_VISIT_UPDATE);
    // Closes the window in which the player has written his message.
    SentTexts.confirmSent();
  }
}
