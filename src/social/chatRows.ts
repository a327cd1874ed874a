import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { BagData } from '../items/BagData';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { ChatInfo } from './ChatInfo';
import { EQUIPMENT_CARD, EXCHANGE, HERO_CARD, isCard, readLinkValue } from './chatLinks';
import { ChatLogic } from './ChatLogic';
import { ChatTypeInterface } from './ChatTypeInterface';
import { followChatLink, followCityLink } from './followChatLink';

type Plain = UiOf<'Chat/ChatItem'>;
type Card = UiOf<'Chat/ChatItemItem'>;
type Linked = UiOf<'Chat/btn_LegionChatLinkL'>;
type Exchange = UiOf<'Chat/Chat_exchangeOthers'>;

/** Page number of the UI controller `c_state`, which selects the picture of a message about a legion, by link id. */
const LEGION_CARDS: Partial<Record<number, number>> = { 67: 0, 68: 1, 71: 1, 104: 2, 105: 2, 102: 3, 103: 3 };
const CRUSADES = [67, 68, 71];
const YOU_HAVE_TEXT = 110195;
/** Left edge of other players' texts, in pixels. */
const TEXT_LEFT = 77;
/** Right edge of the player's own texts, in pixels. */
const TEXT_RIGHT = 363;
const TEXT_TOP = 38;
const MARGIN = 20;

const isOwn = (line: ChatInfo) => line.nPlayerUID === CharData.playerUid;
const isSystem = (line: ChatInfo) => line.nPlayerUID === SysGameConfig.SYSTEM_UID;

/** URL of the UI component that shows the message. */
export function chatRowUrl(line: ChatInfo | null): string {
  return `ui://Chat/${line ? rowName(line) : 'ChatItem'}`;
}

function rowName(line: ChatInfo): string {
  const own = isOwn(line);
  if (isSystem(line)) return 'com_system';
  if (line.nLinkID <= 0) return own ? 'ChatItemOwn' : 'ChatItem';
  if (isCard(line.nLinkID)) return own ? 'ChatItemItemOwn' : 'ChatItemItem';
  if (LEGION_CARDS[line.nLinkID] !== undefined) return 'btn_LegionChatLinkL';
  if (line.nLinkID === EXCHANGE) return own ? 'Chat_exchangeOwn' : 'Chat_exchangeOthers';
  return own ? 'btn_chatLinkR' : 'btn_chatLinkL';
}

export function drawChatRow(row: UiComponent, line: ChatInfo, chat: ComponentBasis): void {
  if (isSystem(line)) {
    const label = row.getChild('text_lable');
    label.text = line.getChatText();
    row.height = label.textHeight + 14;
    return;
  }
  drawSender(row as Plain, line);
  if (isCard(line.nLinkID)) drawCard(row as Card, line, chat);
  else if (line.nLinkID === EXCHANGE) drawExchange(row as Exchange, line);
  else drawText(row as Plain, line, chat);
}

function drawSender(row: Plain, line: ChatInfo): void {
  const head = row.getChild('com_head');
  PlayerHeadFrameLogic.showHeadOf(head, line.strPlayerHead);
  head.offAll(row);
  head.onClick(row, (info) => {
    info.stop();
    if (line.nChatType !== ChatTypeInterface.CHAT_TYPE_CROSS_SERVER)
      openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: line.nPlayerUID });
  });
  const [, , office, level, city] = line.strPlayerHead.split(':');
  const officer = city === undefined ? null : TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, office);
  row.getChild('text_cityofficer').text =
    city === undefined
      ? ''
      : officer
        ? `${(TemplateReader.getTemplateById('City', city)?.name ?? '').slice(0, 2)}. ${officer.name}`
        : TemplateReader.getLanguageById(Text.OFFICER);
  const rank = city === undefined ? null : TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, level);
  row.getChild('lod_icon').url = rank ? ResConfig.getIconPrestige(rank.image) : '';
  const flag = row.getChild('com_flag');
  flag.visible = !!line.strFlagName;
  if (line.strFlagName) LegionLogic.updateLeginFlag(flag, line.strFactionFlagInfo, false, line.nFactionID);
  const name = LEGION_CARDS[line.nLinkID] === undefined ? line.strPlayerName : line.strFactionName;
  row.getChild('text_name').text = line.strFlagName ? ComFunConfig.getFormatName(line.strFlagName, name) : name;
  row.setPage('c_VIP', line.nPlayerVipLv ? 0 : 1);
  const badge = row.getChild('btn_vip');
  badge.title = String(Math.abs(line.nPlayerVipLv));
  badge.setPage('c_vip', line.nPlayerVipLv > 0 && line.nChatType !== ChatTypeInterface.CHAT_TYPE_CROSS_SERVER ? 0 : 1);
  ComFunConfig.updateBlueVipObj(row, line.nKXBlueStr);
}

/** Draws a message with text. Fits the bubble to the text, and the row to the bubble. */
function drawText(row: Plain, line: ChatInfo, chat: ComponentBasis): void {
  const content = row.getChild('text_content');
  const bubble = row.getChild('img_contentbg');
  content.text = line.getChatText();
  content.offAll(row);
  content.on('link', row, (target: string) => followCityLink(target, chat));
  if (line.nLinkID <= 0) {
    content.x = isOwn(line) ? TEXT_RIGHT - content.textWidth : TEXT_LEFT;
    bubble.setXY(content.x - MARGIN, bubble.y);
    bubble.setSize(content.textWidth + 2 * MARGIN, content.textHeight + MARGIN);
    row.height = TEXT_TOP + content.textHeight + MARGIN / 2 + 4;
    return;
  }
  const card = row as unknown as Linked;
  const button = card.getChild('btn_link');
  button.title = TemplateReader.getTemplateById(TemplateReader.CHAT_LINK, line.nLinkID)?.btn ?? '';
  button.y = TEXT_TOP + content.textHeight + 6;
  bubble.height = button.y + button.height + 8 - bubble.y;
  row.height = bubble.y + bubble.height + 4;
  const legion = LEGION_CARDS[line.nLinkID];
  if (legion === undefined) return;
  const owner = CRUSADES.includes(line.nLinkID) ? Number(line.strLinkValue.split(':')[1]) : line.nFactionID;
  card.setPage('c_state', legion);
  card.setPage('c_own', owner === LegionData.inst.legionID ? 0 : 1);
}

const CARD_TITLES: Record<number, TextId> = { 4: 1002022, 5: 1002023, 6: 1002024 };

function drawCard(row: Card, line: ChatInfo, chat: ComponentBasis): void {
  const card = row.getChild('com_item_info');
  const [, , itemID, rank, level, star, potential = 0] = readLinkValue(line.nLinkID, line.strLinkValue)!;
  card.setPage('c_bg', isOwn(line) ? 0 : 1);
  card.setPage('c_share', line.nLinkID - HERO_CARD);
  card.title = TemplateReader.getLanguageById(CARD_TITLES[line.nLinkID]);
  if (line.nLinkID === EQUIPMENT_CARD) {
    ComSlot.createEx(card.getChild('com_equip'), { type: GameDataConfig.COST_TYPE_ITEM, itemID, isClick: false });
  } else if (line.nLinkID === HERO_CARD) {
    ComSlot.createEx(card.getChild('com_hero_soldier'), {
      type: GameDataConfig.COST_TYPE_HERO,
      itemID,
      heroRank: rank,
      itemValue: level,
      star,
      potential,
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
  card.offAll(row);
  card.onClick(row, (info) => {
    info.stop();
    followChatLink(line, chat);
  });
}

function drawExchange(row: Exchange, line: ChatInfo): void {
  const offer = row.getChild('com_exchange');
  const [, ...items] = readLinkValue(EXCHANGE, line.strLinkValue)!;
  offer.setPage('c_bg', isOwn(line) ? 0 : 1);
  [offer.getChild('lst_user1'), offer.getChild('lst_user2')].forEach((list, i) => {
    list.itemRenderer = (_index: number, slot: UiObject) =>
      ComSlot.setComSlot(slot as UiComponent, items.slice(3 * i, 3 * i + 3).join(':'));
    list.numItems = 1;
  });
  tickExchange(row, line);
}

/** Updates the state and the countdown of an exchange offer. Does nothing for other messages. */
export function tickExchange(row: UiComponent, line: ChatInfo): void {
  if (line.nLinkID !== EXCHANGE || isSystem(line)) return;
  const offer = row.getChild('com_exchange');
  const [uid, , , , , asked, , end] = readLinkValue(EXCHANGE, line.strLinkValue)!;
  const left = Math.max(end - CharData.time, 0);
  offer.setPage('c_tab', ChatLogic.mapItemExchangeUid.has(String(uid)) ? 1 : left ? 0 : 2);
  offer.getChild('text_time').text = TemplateReader.getLanguageById2(Text.PLAIN_VALUE, ComFunConfig.frameTimeFM(left));
  if (!isOwn(line))
    offer.getChild('text_have').text = TemplateReader.getLanguageById2(YOU_HAVE_TEXT, BagData.inst.getItemNum(asked));
}
