import { TemplateReader } from '../core/TemplateReader';

type Read = (value: string) => number[] | null;

const isCount = (value: number) => Number.isSafeInteger(value) && value >= 0;

/**
 * Creates a function that reads a link value of `needed` whole numbers and up to `optional` more, divided by
 * `separator`, such as "12,7" or "12,7,1". An empty optional field counts as 0, further fields are ignored. If `table` is
 * set, the third number must be an id in this table.
 */
function numbersReader(separator: string, needed: number, table?: 'Hero' | 'Army' | 'Item', optional = 0): Read {
  return (value) => {
    const fields = value
      .split(separator)
      .slice(0, needed + optional)
      .map((field, i) => {
        const isEmptyOptional = !field && i >= needed;
        return isEmptyOptional || /^\d+$/.test(field) ? Number(field) : Number.NaN;
      });
    if (fields.length < needed || !fields.every(isCount)) return null;
    return table && !TemplateReader.getTemplateById(table, fields[2]) ? null : fields;
  };
}

/** "x,y" or "x,y,map". */
const cell = numbersReader(',', 2, undefined, 1);
const uid = numbersReader(':', 1);

/** Reads an exchange offer such as "77,3:20301:5,3:10001:50,1760000000": uid, offered item, wanted item, end time. */
const exchange: Read = (value) => {
  const [uid, offered = '', wanted = '', end, unexpected] = value.split(',');
  const items = [offered, wanted].map((item) => numbersReader(':', 3)(item));
  const [offerUid, endTime] = [uid, end].map(Number);
  const isItem = (item: number[] | null) => !!item && !!TemplateReader.getTemplateById('Item', item[1]);
  if (unexpected !== undefined || !isCount(offerUid) || !isCount(endTime) || !items.every(isItem)) return null;
  return [offerUid, ...items.flatMap((item) => item!), endTime];
};

/** Ids of messages with a link, as in the table `CHAT_LINK`. */
export enum ChatLink {
  LEGION = 1,
  PLACE = 2,
  HERO = 4,
  TROOP = 5,
  EQUIPMENT = 6,
  RALLY = 7,
  MONSTER = 11,
  ASSAULT = 12,
  CITY = 13,
  CITY_2 = 15,
  LEGION_GIFT = 26,
  CITY_WAR = 27,
  CITY_WAR_2 = 28,
  PLANNED_CRUSADE = 67,
  CRUSADE = 68,
  ASSAULT_OF_LEGION = 70,
  CALL_TO_CRUSADE = 71,
  EXCHANGE = 96,
  PLACE_2 = 100,
  LEGION_NEWS = 102,
  LEGION_NEWS_2 = 103,
  CALL_TO_ATTACK = 104,
  CALL_TO_DEFENCE = 105,
}

/** "city:legion:start time". */
const crusade = numbersReader(':', 3);
/** "room:stage". */
const assault = numbersReader(':', 2);

const READERS: Record<number, Read> = {
  [ChatLink.LEGION]: uid,
  [ChatLink.PLACE]: cell,
  [ChatLink.PLACE_2]: cell,
  [ChatLink.MONSTER]: cell,
  // "player:hero:table id:rank:level:star:quality"; the quality may be missing.
  [ChatLink.HERO]: numbersReader(':', 6, 'Hero', 1),
  [ChatLink.TROOP]: numbersReader(':', 6, 'Army'),
  [ChatLink.EQUIPMENT]: numbersReader(':', 3, 'Item'),
  [ChatLink.RALLY]: uid,
  [ChatLink.PLANNED_CRUSADE]: crusade,
  [ChatLink.CRUSADE]: crusade,
  [ChatLink.CALL_TO_CRUSADE]: crusade,
  [ChatLink.ASSAULT]: assault,
  [ChatLink.ASSAULT_OF_LEGION]: assault,
  [ChatLink.CITY]: uid,
  [ChatLink.CITY_2]: uid,
  [ChatLink.CITY_WAR]: uid,
  [ChatLink.CITY_WAR_2]: uid,
  [ChatLink.CALL_TO_ATTACK]: uid,
  [ChatLink.CALL_TO_DEFENCE]: uid,
  [ChatLink.EXCHANGE]: exchange,
};

/**
 * Parses the value of a link into numbers. Returns null if the value is invalid, and an empty list if `READERS` has no
 * entry for the link.
 */
export function readLinkValue(linkId: number, value: string): number[] | null {
  const read = READERS[linkId];
  return read ? read(value) : [];
}

export const isCard = (linkId: number): boolean =>
  linkId === ChatLink.HERO || linkId === ChatLink.TROOP || linkId === ChatLink.EQUIPMENT;
