import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import type { UiObject } from '../engine/ui/UiObject';
import { BagData } from '../items/BagData';
import { CharData } from '../player/CharData';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { ChatInfo } from './ChatInfo';
import { ChatLink, readLinkValue } from './chatLinks';
import { ChatLogic } from './ChatLogic';
import { isOwnMessage, isSystemMessage, Side } from './chatSides';

// Chat messages in which a player offers to exchange one item for another, until a given time. `drawExchange` shows
// both items, and `tickExchange` updates the countdown every second.

export type ExchangeRow = UiOf<'Chat/Chat_exchangeOthers'>;

/** Pages of the controller `c_tab` of an exchange offer. */
enum Offer {
  OPEN,
  ACCEPTED,
  TOO_OLD,
}

const YOU_HAVE_TEXT = 110195;

/** Draws an offer to exchange one item for another. */
export function drawExchange(row: ExchangeRow, line: ChatInfo): void {
  const offerCard = row.getChild('com_exchange');
  const { offeredItem, wantedItem } = offerOf(line);
  const showItem = (list: UiList, item: string) => {
    list.itemRenderer = (_index: number, slot: UiObject) => ComSlot.setComSlot(slot as UiComponent, item);
    list.numItems = 1;
  };
  offerCard.setPage('c_bg', isOwnMessage(line) ? Side.OWN : Side.OTHERS);
  showItem(offerCard.getChild('lst_user1'), offeredItem);
  showItem(offerCard.getChild('lst_user2'), wantedItem);
  tickExchange(row, line);
}

/** The offer of a message. Both items have the form "type:id:count". */
function offerOf(line: ChatInfo) {
  const [uid, offeredType, offeredId, offeredCount, wantedType, wantedId, wantedCount, endTime] = readLinkValue(
    ChatLink.EXCHANGE,
    line.strLinkValue,
  )!;
  const offeredItem = [offeredType, offeredId, offeredCount].join(':');
  const wantedItem = [wantedType, wantedId, wantedCount].join(':');
  return { uid, offeredItem, wantedItem, wantedId, endTime };
}

/** Updates the state and the countdown of an exchange offer. Does nothing for other messages. */
export function tickExchange(row: UiComponent, line: ChatInfo): void {
  if (line.nLinkID !== ChatLink.EXCHANGE || isSystemMessage(line)) return;
  const offerCard = row.getChild('com_exchange');
  const { uid, wantedId, endTime } = offerOf(line);
  const secondsLeft = Math.max(endTime - CharData.time, 0);
  const isAccepted = ChatLogic.mapItemExchangeUid.has(String(uid));
  const unacceptedPage = secondsLeft ? Offer.OPEN : Offer.TOO_OLD;
  offerCard.setPage('c_tab', isAccepted ? Offer.ACCEPTED : unacceptedPage);
  offerCard.getChild('text_time').text = TemplateReader.getLanguageById2(
    Text.PLAIN_VALUE,
    ComFunConfig.frameTimeFM(secondsLeft),
  );
  if (!isOwnMessage(line))
    offerCard.getChild('text_have').text = TemplateReader.getLanguageById2(
      YOU_HAVE_TEXT,
      BagData.inst.getItemNum(wantedId),
    );
}
