import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';

// What boxes contain. A box is an item that gives rewards when the player opens it. Its kind, the column `funid`, says
// how: all rewards, one at random, or one that the player chooses. A reward entry such as "3:10002:500" has the kind of
// reward (3 is an item), its id and its count. Some boxes contain choice boxes, from each of which the player chooses
// one reward.

type ItemRow = RowOf<typeof TemplateReader.ITEM>;

export interface BoxContents {
  title: string;
  /** Page of the controller "c_funid" in `BoxViewInfoPopup`, by name or number: the layout for this kind of box. */
  page: string | number;
  /** Reward entries: kind, id and count joined by ":". */
  entries: string[];
  /** Ids of choice boxes, from each of which the player chooses one reward. */
  choiceBoxes: string[];
  showsCounts: boolean;
}

// Kinds of boxes: values of the column `funid`, which says how a box gives its rewards.
const {
  ITEM_USE_FUNID_1: ONE_AT_RANDOM,
  ITEM_USE_FUNID_2: RANDOM_WITHOUT_COUNTS,
  ITEM_USE_FUNID_3: ONE_OF_CHOICE,
  ITEM_USE_FUNID_5: FIXED_AND_CHOICE_BOXES,
  ITEM_USE_FUNID_11: SOUL_AT_RANDOM,
  ITEM_USE_FUNID_13: SOUL_OF_CHOICE,
  ITEM_USE_FUNID_101: ALL_REWARDS,
  ITEM_USE_FUNID_108: PIECE_TO_MERGE,
} = Data;
const FIXED = 4;
/** Names of the pages of "c_funid": the layouts for the kinds of boxes. */
enum Page {
  ONE_AT_RANDOM = '1',
  WITHOUT_COUNTS = '2',
  ONE_OF_CHOICE = '3',
  FIXED = '4',
  CHOICE_BOXES = '5',
  ALL_REWARDS = '101',
  MERGE = '108',
}
/** Page of "c_funid" for the list of rewards, without a picture of a kind of box. */
export const REWARDS_PAGE = 0;
/** Page of "c_funid" for a box of heroes none of whom this player may see. */
export const NO_HEROES_PAGE = 8;
const ONE_AT_RANDOM_TEXT = 105540;
const RANDOM_REWARD_TEXT = 105541;
const CHOOSE_ONE_TEXT = 110182;
const OPENING_GIVES_TEXT = 601827;
const CONTAINS_ALL_TEXT = 105539;
const MERGE_INTO_TEXT = 105542;

/** What the player sees about a box item before he opens it. The format of the column `data` depends on the kind. */
export function boxContents(box: ItemRow): BoxContents {
  const data = box.data ?? '';
  switch (box.funid) {
    case ONE_AT_RANDOM:
      return contents(ONE_AT_RANDOM_TEXT, Page.ONE_AT_RANDOM, fromRateBoxes(data));
    case RANDOM_WITHOUT_COUNTS:
      return { ...contents(RANDOM_REWARD_TEXT, Page.WITHOUT_COUNTS, fromRateBoxes(data)), showsCounts: false };
    case ONE_OF_CHOICE:
      return contents(CHOOSE_ONE_TEXT, Page.ONE_OF_CHOICE, choicesOf(data));
    case FIXED:
      return contents(OPENING_GIVES_TEXT, Page.FIXED, fixedAndChosen(data).fixedRewards);
    case FIXED_AND_CHOICE_BOXES: {
      const { fixedRewards, choiceBoxes } = fixedAndChosen(data);
      return { ...contents(Text.CHOICE_BOX, Page.CHOICE_BOXES, fixedRewards), choiceBoxes };
    }
    // The next two boxes contain souls. Heroes that this player may not see yet are left out.
    case SOUL_AT_RANDOM: {
      const visibleSouls = fromRateBoxes(data).filter((entry) => mayShowHeroOf(entry));
      return contents(ONE_AT_RANDOM_TEXT, Page.ONE_AT_RANDOM, visibleSouls);
    }
    case SOUL_OF_CHOICE: {
      const visibleSouls = choicesOf(data).filter((entry) => mayShowHeroOf(entry, { countSouls: false }));
      return contents(CHOOSE_ONE_TEXT, visibleSouls.length ? Page.ONE_OF_CHOICE : NO_HEROES_PAGE, visibleSouls);
    }
    case ALL_REWARDS:
      return contents(CONTAINS_ALL_TEXT, Page.ALL_REWARDS, splitList(data));
    case PIECE_TO_MERGE:
      return mergeContents(data);
    default:
      return contents(Text.REWARDS, REWARDS_PAGE, splitList(data));
  }
}

function contents(title: TextId, page: string | number, entries: string[]): BoxContents {
  return { title: TemplateReader.getLanguageById(title), page, entries, choiceBoxes: [], showsCounts: true };
}

/** Reads "reward,…|choice box,…". */
function fixedAndChosen(data: string): { fixedRewards: string[]; choiceBoxes: string[] } {
  const [fixedRewards, choiceBoxes] = data.split('|');
  return { fixedRewards: splitList(fixedRewards), choiceBoxes: splitList(choiceBoxes) };
}

/** Pieces that merge into a reward. `data` is "number of needed pieces,reward". */
function mergeContents(data: string): BoxContents {
  const [neededPieces, result] = data.split(',');
  const title = ComFunConfig.formate(TemplateReader.getLanguageById(MERGE_INTO_TEXT), neededPieces);
  return { ...contents(MERGE_INTO_TEXT, Page.MERGE, splitList(result)), title };
}

/** The reward entries from which the player chooses one when he opens a choice box. */
export function choicesOf(boxId: string | number): string[] {
  return splitList(TemplateReader.getTemplateById(TemplateReader.CHOOSE_BOX, boxId)?.item);
}

/** All rewards that can come out of the given random boxes (ids joined by ","). */
function fromRateBoxes(boxIds: string): string[] {
  return splitList(boxIds).flatMap((box) => TemplateReader.getRateBoxItemArray(box) ?? []);
}

/**
 * Whether this player may see the hero whose souls an entry gives. With `countSouls`, owning a soul of the hero is
 * enough.
 */
function mayShowHeroOf(entry: string, { countSouls = true } = {}): boolean {
  const soulItem = TemplateReader.getTemplateById(TemplateReader.ITEM, entry.split(':')[1]);
  if (!soulItem) return false;
  const [heroId] = soulItem.data.split(':');
  return ManageBasis.classes.HeroLogic.getIsShowHero(Number(heroId), countSouls);
}
