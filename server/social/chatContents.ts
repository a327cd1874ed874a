import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { RAW_LENGTH_FACTOR } from '../../src/social/ChatTypeInterface';
import { inOneRow, type ChatMessage } from './chat';
import { equipmentOf } from '../items/equipment';
import { heroesOf, qualityOf } from '../heroes/heroes';
import { troopId, troopsOf } from '../troops/troops';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { numberSetting, row } from '../core/tables';

// What a chat message may contain: a typed text, or a link that invites others to something or shows something that the
// player owns. The values of a link are not taken from the client, which could invent them.

export type ChatContents = Pick<ChatMessage, 'text' | 'lineId' | 'lineValue' | 'params'>;

// Typed texts

const CITY_TOKEN = /\{c_[\da_]+\}/g;

/** Checks the text that a player has typed into the chat, and returns it in one row. Refuses empty and long texts. */
export function checkedText(typedText: string): string {
  const text = inOneRow(typedText);
  need(text.trim(), Text.WRITE_SOMETHING);
  const maxLength = numberSetting(Setting.CHAT_LENGTH);
  // A link to an existing city counts as two letters.
  const shortened = text.replace(CITY_TOKEN, (token) => (row('CITY', token.replace(/\D/g, '')) ? '__' : token));
  need(text.length <= RAW_LENGTH_FACTOR * maxLength && [...shortened.replaceAll('\u2060', '')].length <= maxLength);
  return text;
}

// Links to what a player owns

/**
 * A link that shows a hero, a troop type or a piece of equipment of the player. `lineValue` contains the uids of the
 * player and of what he shows: "player:hero".
 */
export function linkToPossession(player: Player, lineId: number, lineValue: string): ChatContents {
  const shownUid = Number(lineValue.split(':')[1]);
  const values = LINK_VALUES[lineId]?.(player, shownUid);
  need(values && row('CHAT_LINK', lineId));
  return { text: '', lineId, lineValue: [player.uid, shownUid, ...values].join(':'), params: [profileOf(player).name] };
}

/**
 * Values of a chat link to something that the player owns, by `CHAT_LINK` id. They are computed from the server's data.
 */
const LINK_VALUES: Record<number, (player: Player, uid: number) => (number | string)[] | null> = {
  4: (player, uid) => {
    const hero = heroesOf(player)[uid];
    return hero ? [hero.id, hero.rank, hero.level, hero.star, qualityOf(hero)] : null;
  },
  5: (player, uid) => {
    const troop = troopsOf(player)[troopId(player, uid)];
    return troop ? [troop.id, row('ARMY', troop.id)?.quality ?? 0, troop.level, troop.star] : null;
  },
  6: (player, uid) => {
    const piece = equipmentOf(player).pieces[uid];
    return piece ? [piece.id] : null;
  },
};
