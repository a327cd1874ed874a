import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { ChatInfo } from './ChatInfo';
import { ChatLink, readLinkValue } from './chatLinks';
import { isOwnMessage, Side } from './chatSides';
import { followChatLink } from './followChatLink';

export type Card = UiOf<'Chat/ChatItemItem'>;

const CARD_TITLES: Record<number, TextId> = {
  [ChatLink.HERO]: 1002022,
  [ChatLink.TROOP]: 1002023,
  [ChatLink.EQUIPMENT]: 1002024,
};

/** Draws a message that shows a hero, a troop type or a piece of equipment. A tap opens its details. */
export function drawCard(row: Card, line: ChatInfo, chat: ComponentBasis): void {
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
