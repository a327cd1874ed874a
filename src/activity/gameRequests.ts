import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { ActivityInfo } from './ActivityInfo';

// Requests of mini-games and smaller events.

const { API } = Proto;
const NOTHING_CAUGHT_TEXT = 105389;

/** Reports what the player has caught in the rain of coins. `items` are ids and counts, "id:count,id:count,". */
export function sendHolidayDropRewardReq({ activityId }: ActivityInfo, caught: { items: string; game: number }): void {
  Requests.send(API.ProtoActivity_ActivityHolidayDropRewardReq, { activityId, ...caught }, { once: activityId });
}

/** Shows what the player has caught in the rain of coins, or a message if he has caught nothing. */
export function recvHolidayDropRewardResp({ rewardStr }: Reply<'ProtoActivity_ActivityHolidayDropRewardReq'>): void {
  GameEventManager.eventMsg(API.ProtoActivity_ActivityHolidayDropRewardReq);
  if (rewardStr) {
    showRewards(rewardStr);
    return;
  }
  // The game returns to its menu after this event. The window with rewards raises the event when it closes.
  const returnToMenu = () => GameEventManager.event(GameEventType.COMMON_OBTAINITEM_ONHIDE);
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.NOTICE,
    title: '',
    content: TemplateReader.getLanguageById(NOTHING_CAUGHT_TEXT),
    okHandler: Callback.of(null, returnToMenu),
    cancelHandler: Callback.of(null, returnToMenu),
  });
}

/** Replaces the featured hero of the hero recruitment event. */
export function sendActivityChangeHeroReq(): void {
  Requests.send(API.ProtoActivity_ActivityChangeHeroReq, {}, { once: true });
}

export function recvActivityChangeHero(reply: Reply<'ProtoActivity_ActivityChangeHeroReq'>): void {
  GameEventManager.eventMsg(API.ProtoActivity_ActivityChangeHeroReq, reply);
}

/**
 * Combines fortune cards (collected items) into a fortune. `option` 1 uses all complete sets of the five cards, 2
 * uses one set.
 */
export function sendSynthesisItem(type: number, option: number): void {
  Requests.send(API.ProtoActivity_ActivitySynthesisItemReq, { type, option }, { once: true });
}

export function recvSynthesisItem({ rewardStr }: Reply<'ProtoActivity_ActivitySynthesisItemReq'>): void {
  if (!GameEventManager.eventMsg(API.ProtoActivity_ActivitySynthesisItemReq, rewardStr)) showRewards(rewardStr);
}

/** Exchanges a blank card (an item) for souls of a hero that another player owns. */
export function sendStoleHero(playerUid: number, heroId: number): void {
  Requests.send(API.ProtoActivity_ActivityStoleHeroReq, { playerUid, heroId }, { once: true });
}

export function recvStoleHero({ rewardStr }: Reply<'ProtoActivity_ActivityStoleHeroReq'>): void {
  if (!GameEventManager.eventMsg(API.ProtoActivity_ActivityStoleHeroReq, rewardStr)) showRewards(rewardStr);
}
