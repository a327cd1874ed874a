import { TemplateReader } from '../core/TemplateReader';

type Read = (value: string) => number[] | null;

const isCount = (value: number) => Number.isSafeInteger(value) && value >= 0;

/** Format of a link value that consists of whole numbers, such as "12,7" or "12,7,1". */
interface NumbersFormat {
  separator: ',' | ':';
  /** How many numbers there must be. */
  needed: number;
  /** How many more there may be. An empty field counts as 0. Further fields are ignored. */
  optional?: number;
  /** Table in which the third number must be an id. */
  tableOfThirdNumber?: 'Hero' | 'Army' | 'Item';
}

const isWholeNumber = (field: string): boolean => /^\d+$/.test(field) && isCount(Number(field));

/**
 * Creates a function that reads link values of this format, and returns null for invalid ones. For example, two needed
 * numbers and an optional one allow "12,7" and "12,7,1", which becomes [12, 7, 1].
 */
function numbersReader({ separator, needed, optional = 0, tableOfThirdNumber }: NumbersFormat): Read {
  return (value) => {
    const fields = value.split(separator).slice(0, needed + optional);
    const mayBeEmpty = (i: number) => i >= needed;
    const isValid = fields.every((field, i) => isWholeNumber(field) || (!field && mayBeEmpty(i)));
    if (!isValid || fields.length < needed) return null;
    const numbers = fields.map(Number);
    const [, , thirdNumber] = numbers;
    const isKnown = !tableOfThirdNumber || !!TemplateReader.getTemplateById(tableOfThirdNumber, thirdNumber);
    return isKnown ? numbers : null;
  };
}

/** "x,y" or "x,y,map". */
const cell = numbersReader({ separator: ',', needed: 2, optional: 1 });
const uid = numbersReader({ separator: ':', needed: 1 });
/** "type:id:count". */
const item = numbersReader({ separator: ':', needed: 3 });

/** Reads an exchange offer such as "77,3:20301:5,3:10001:50,1760000000": uid, offered item, wanted item, end time. */
const exchange: Read = (value) => {
  const [uid, offered = '', wanted = '', end, unexpected] = value.split(',');
  const items = [offered, wanted].map(item);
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
const crusade = numbersReader({ separator: ':', needed: 3 });
/** "room:stage". */
const assault = numbersReader({ separator: ':', needed: 2 });

const READERS: Record<number, Read> = {
  [ChatLink.LEGION]: uid,
  [ChatLink.PLACE]: cell,
  [ChatLink.PLACE_2]: cell,
  [ChatLink.MONSTER]: cell,
  // "player:hero:table id:rank:level:star:quality"; the quality may be missing.
  [ChatLink.HERO]: numbersReader({ separator: ':', needed: 6, optional: 1, tableOfThirdNumber: 'Hero' }),
  [ChatLink.TROOP]: numbersReader({ separator: ':', needed: 6, tableOfThirdNumber: 'Army' }),
  [ChatLink.EQUIPMENT]: numbersReader({ separator: ':', needed: 3, tableOfThirdNumber: 'Item' }),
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
