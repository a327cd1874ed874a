import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { ChatInfo } from './ChatInfo';
import { ChatLink, isCard, readLinkValue } from './chatLinks';
import { isOwnMessage, isSystemMessage, Side } from './chatSides';
import { ChatTypeInterface } from './ChatTypeInterface';
import { drawExchange, type ExchangeRow } from './exchangeRow';
import { followChatLink, followCityLink } from './followChatLink';

// Rows of the chat. `chatRowUrl` chooses the component for a message, and `drawChatRow` fills it: every row has the
// sender above, and below a text, a text with a button, a card or an exchange offer.

type Plain = UiOf<'Chat/ChatItem'>;
type Card = UiOf<'Chat/ChatItemItem'>;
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

/** Pages of the controllers `c_VIP` and `c_vip`: the badge, and the level in it. */
enum Vip {
  SHOWN,
  HIDDEN,
}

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
  drawSender(row as Plain, line);
  if (isCard(line.nLinkID)) drawCard(row as Card, line, chat);
  else if (line.nLinkID === ChatLink.EXCHANGE) drawExchange(row as ExchangeRow, line);
  else drawText(row as Plain, line, chat);
}

/** Shows who wrote a message: portrait, office in a city, flag of the legion, name and VIP level. */
function drawSender(row: Plain, line: ChatInfo): void {
  const isCrossServer = line.nChatType === ChatTypeInterface.CHAT_TYPE_CROSS_SERVER;
  const head = row.getChild('com_head');
  PlayerHeadFrameLogic.showHeadOf(head, line.strPlayerHead);
  head.offAll(row);
  head.onClick(row, (info) => {
    info.stop();
    // This server has no profiles of players of other servers.
    if (!isCrossServer) openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: line.nPlayerUID });
  });
  drawCityOffice(row, line.strPlayerHead);
  const flag = row.getChild('com_flag');
  flag.visible = !!line.strFlagName;
  if (line.strFlagName) LegionLogic.updateLeginFlag(flag, line.strFactionFlagInfo, false, line.nFactionID);
  row.getChild('text_name').text = senderName(line);
  drawVipLevel(row, line.nPlayerVipLv, isCrossServer);
  ComFunConfig.updateBlueVipObj(row, line.nKXBlueStr);
}

/** Name over a message, after the flag. News of a legion, such as a planned crusade, have the legion's name. */
function senderName(line: ChatInfo): string {
  const isLegionNews = PAGE_OF_LEGION_CARD[line.nLinkID] !== undefined;
  const name = isLegionNews ? line.strFactionName : line.strPlayerName;
  return line.strFlagName ? ComFunConfig.getFormatName(line.strFlagName, name) : name;
}

/** Shows the author's VIP badge. A player who keeps his level secret has a negative one: the badge appears without it. */
function drawVipLevel(row: Plain, vipLevel: number, isCrossServer: boolean): void {
  row.setPage('c_VIP', vipLevel ? Vip.SHOWN : Vip.HIDDEN);
  const badge = row.getChild('btn_vip');
  badge.title = String(Math.abs(vipLevel));
  badge.setPage('c_vip', vipLevel > 0 && !isCrossServer ? Vip.SHOWN : Vip.HIDDEN);
}

/** Shows the author's office in a city. `head` is "portrait:frame:office:level:city"; only officers have the last three. */
function drawCityOffice(row: Plain, head: string): void {
  const [, , office, level, city] = head.split(':');
  const officeText = row.getChild('text_cityofficer');
  const icon = row.getChild('lod_icon');
  if (city === undefined) {
    officeText.text = icon.url = '';
    return;
  }
  const post = TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, office);
  const cityName = TemplateReader.getTemplateById('City', city)?.name ?? '';
  // The city's name is shortened to two letters, as in "Oa. Mayor".
  officeText.text = post ? `${cityName.slice(0, 2)}. ${post.name}` : TemplateReader.getLanguageById(Text.OFFICER);
  const postLevel = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, level);
  icon.url = postLevel ? ResConfig.getIconPrestige(postLevel.image) : '';
}

/** Draws a message with text, and its button if it has a link. */
function drawText(row: Plain, line: ChatInfo, chat: ComponentBasis): void {
  const content = row.getChild('text_content');
  content.text = line.getChatText();
  content.offAll(row);
  content.on('link', row, (target: string) => followCityLink(target, chat));
  const hasButton = line.nLinkID > 0;
  if (hasButton) drawLinkButton(row as unknown as Linked, line);
  else fitBubble(row, isOwnMessage(line));
}

/** Fits the bubble to its text, at the right side for the player's own messages, and the row to the bubble. */
function fitBubble(row: Plain, isOwn: boolean): void {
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

const CARD_TITLES: Record<number, TextId> = {
  [ChatLink.HERO]: 1002022,
  [ChatLink.TROOP]: 1002023,
  [ChatLink.EQUIPMENT]: 1002024,
};

/** Draws a message that shows a hero, a troop type or a piece of equipment. A tap opens its details. */
function drawCard(row: Card, line: ChatInfo, chat: ComponentBasis): void {
  const card = row.getChild('com_item_info');
  const linkValues = readLinkValue(line.nLinkID, line.strLinkValue)!;
  card.setPage('c_bg', isOwnMessage(line) ? Side.OWN : Side.OTHERS);
  // The pages have the order of the link ids: hero, troop type, equipment.
  card.setPage('c_share', line.nLinkID - ChatLink.HERO);
  card.title = TemplateReader.getLanguageById(CARD_TITLES[line.nLinkID]);
  drawCardIcon(row, line.nLinkID, linkValues);
  card.offAll(row);
  card.onClick(row, (info) => {
    info.stop();
    followChatLink(line, chat);
  });
}

/**
 * Draws the hero, the troop type or the piece of equipment on a card. `linkValues` are "player:uid:table
 * id:rank:level:star:quality"; equipment has only the first three.
 */
function drawCardIcon(row: Card, linkId: number, linkValues: readonly number[]): void {
  const card = row.getChild('com_item_info');
  const [, , itemID, rank, level, star, quality = 0] = linkValues;
  if (linkId === ChatLink.EQUIPMENT) {
    ComSlot.createEx(card.getChild('com_equip'), { type: GameDataConfig.COST_TYPE_ITEM, itemID, isClick: false });
  } else if (linkId === ChatLink.HERO) {
    ComSlot.createEx(card.getChild('com_hero_soldier'), {
      type: GameDataConfig.COST_TYPE_HERO,
      itemID,
      heroRank: rank,
      itemValue: level,
      star,
      potential: quality,
      isClick: false,
    });
  } else {
    ComSlot.createEx(card.getChild('com_hero_soldier'), {
      type: GameDataConfig.COST_TYPE_ARMY,
      itemID,
      itemValue: level,
      star,
      isClick: false,
    });
  }
}
