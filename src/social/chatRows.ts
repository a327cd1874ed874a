import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { drawCard, type Card } from './chatCard';
import type { ChatInfo } from './ChatInfo';
import { ChatLink, isCard } from './chatLinks';
import { drawSender, type ChatRow } from './chatSender';
import { isOwnMessage, isSystemMessage, Side } from './chatSides';
import { drawExchange, type ExchangeRow } from './exchangeRow';
import { followCityLink } from './followChatLink';

// Rows of the chat. `chatRowUrl` chooses the component for a message, and `drawChatRow` fills it: every row has the
// sender above (`drawSender`), and below a text, a text with a button, a card (`drawCard`) or an exchange offer
// (`drawExchange`).

type Linked = UiOf<'Chat/btn_LegionChatLinkL'>;

/** Pages of the controller `c_state`: pictures of messages about a legion. */
enum LegionCard {
  PLANNED,
  CRUSADE,
  CALL,
  NEWS,
}

const PAGE_OF_LEGION_CARD: Partial<Record<number, LegionCard>> = {
  [ChatLink.PLANNED_CRUSADE]: LegionCard.PLANNED,
  [ChatLink.CRUSADE]: LegionCard.CRUSADE,
  [ChatLink.CALL_TO_CRUSADE]: LegionCard.CRUSADE,
  [ChatLink.CALL_TO_ATTACK]: LegionCard.CALL,
  [ChatLink.CALL_TO_DEFENCE]: LegionCard.CALL,
  [ChatLink.LEGION_NEWS]: LegionCard.NEWS,
  [ChatLink.LEGION_NEWS_2]: LegionCard.NEWS,
};
const CRUSADE_LINKS = [ChatLink.PLANNED_CRUSADE, ChatLink.CRUSADE, ChatLink.CALL_TO_CRUSADE];

/** Left edge of other players' texts, in pixels. */
const TEXT_LEFT = 77;
/** Right edge of the player's own texts, in pixels. */
const TEXT_RIGHT = 363;
const TEXT_TOP = 38;
const MARGIN = 20;
// Gaps between the parts of a message, in pixels.
const ABOVE_BUTTON = 6;
const BELOW_BUTTON = 8;
const BELOW_BUBBLE = 4;

/** URL of the UI component that shows the message. */
export function chatRowUrl(line: ChatInfo | null): string {
  return `ui://Chat/${line ? rowName(line) : 'ChatItem'}`;
}

function rowName(line: ChatInfo): string {
  const isOwnLine = isOwnMessage(line);
  if (isSystemMessage(line)) return 'com_system';
  if (line.nLinkID <= 0) return isOwnLine ? 'ChatItemOwn' : 'ChatItem';
  if (isCard(line.nLinkID)) return isOwnLine ? 'ChatItemItemOwn' : 'ChatItemItem';
  if (PAGE_OF_LEGION_CARD[line.nLinkID] !== undefined) return 'btn_LegionChatLinkL';
  if (line.nLinkID === ChatLink.EXCHANGE) return isOwnLine ? 'Chat_exchangeOwn' : 'Chat_exchangeOthers';
  return isOwnLine ? 'btn_chatLinkR' : 'btn_chatLinkL';
}

/** Draws a message in the row that `chatRowUrl` has chosen for it. */
export function drawChatRow(row: UiComponent, line: ChatInfo, chat: ComponentBasis): void {
  if (isSystemMessage(line)) {
    const label = row.getChild('text_lable');
    label.text = line.getChatText();
    row.height = label.textHeight + 14;
    return;
  }
  // News of a legion, such as a planned crusade, have the legion's name.
  const isLegionNews = PAGE_OF_LEGION_CARD[line.nLinkID] !== undefined;
  drawSender(row as ChatRow, line, isLegionNews ? line.strFactionName : line.strPlayerName);
  if (isCard(line.nLinkID)) drawCard(row as Card, line, chat);
  else if (line.nLinkID === ChatLink.EXCHANGE) drawExchange(row as ExchangeRow, line);
  else drawText(row as ChatRow, line, chat);
}

/** Draws a message with text, and its button if it has a link. */
function drawText(row: ChatRow, line: ChatInfo, chat: ComponentBasis): void {
  const content = row.getChild('text_content');
  content.text = line.getChatText();
  content.offAll(row);
  content.on('link', row, (target: string) => followCityLink(target, chat));
  const hasButton = line.nLinkID > 0;
  if (hasButton) drawLinkButton(row as unknown as Linked, line);
  else fitBubble(row, isOwnMessage(line));
}

/** Fits the bubble to its text, at the right side for the player's own messages, and the row to the bubble. */
function fitBubble(row: ChatRow, isOwn: boolean): void {
  const content = row.getChild('text_content');
  const bubble = row.getChild('img_contentbg');
  content.x = isOwn ? TEXT_RIGHT - content.textWidth : TEXT_LEFT;
  bubble.setXY(content.x - MARGIN, bubble.y);
  bubble.setSize(content.textWidth + 2 * MARGIN, content.textHeight + MARGIN);
  row.height = TEXT_TOP + content.textHeight + MARGIN / 2 + BELOW_BUBBLE;
}

/** Draws the button below a message, which opens what the message is about, and fits the bubble and the row to it. */
function drawLinkButton(row: Linked, line: ChatInfo): void {
  const button = row.getChild('btn_link');
  const bubble = row.getChild('img_contentbg');
  button.title = TemplateReader.getTemplateById(TemplateReader.CHAT_LINK, line.nLinkID)?.btn ?? '';
  button.y = TEXT_TOP + row.getChild('text_content').textHeight + ABOVE_BUTTON;
  bubble.height = button.y + button.height + BELOW_BUTTON - bubble.y;
  row.height = bubble.y + bubble.height + BELOW_BUBBLE;

  // Messages of a legion, such as a call for a crusade, have another look for those of the player's own legion.
  const legionPage = PAGE_OF_LEGION_CARD[line.nLinkID];
  if (legionPage === undefined) return;
  // The link value of a crusade is "city:legion:start time". Other messages belong to the author's legion.
  const owner = CRUSADE_LINKS.includes(line.nLinkID) ? Number(line.strLinkValue.split(':')[1]) : line.nFactionID;
  row.setPage('c_state', legionPage);
  row.setPage('c_own', owner === LegionData.inst.legionID ? Side.OWN : Side.OTHERS);
}
