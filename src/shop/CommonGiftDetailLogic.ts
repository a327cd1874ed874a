import { GameDataConfig as D } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { choicesOf } from '../ui/widgets/boxContents';

/** Type, id and count of an item. */
export type GiftItem = string[];
/**
 * Section of the gift details: a use of items (`kind`, one of the `TYPE_` constants) and the gift's items for this use.
 */
export type GiftSection = [kind: number, items: GiftItem[]];
export type HorseRow = RowOf<typeof TemplateReader.HORSE>;

/**
 * Item type of resources such as gold and silver. The gift details do not list what they can be used for, because they
 * have too many uses.
 */
const RESOURCE_TYPE = 1;
/** Souls that can be used for any hero of a grade, and boxes of souls. */
const UNIVERSAL_HERO_SOULS: readonly number[] = [
  D.HERO_SOUL,
  D.HERO_USESOUL,
  D.HERO_LEGENGDSOUL,
  D.HERO_GODSOUL,
  D.HERO_SELECT_BOX,
  D.HERO_USESELECT_BOX,
  D.HERO_LEGENGDSELECT_BOX,
  D.HERO_GODSSELECT_BOX,
];
/** Fragments that can be used for any troop type of a grade. */
const UNIVERSAL_TROOP_SOULS: readonly number[] = [D.ARMY_SOUL, D.ARMY_USESOUL, D.ARMY_LENGEDSOUL, D.ARMY_GODSOUL];

/**
 * Finds out what this player can do with the items of a gift (`getInitData`). The use of an item follows from its type, from
 * its id (`KINDS_OF_ITEMS`), or from the tables with the prices of improvements (`improvementPaidWith`). Mounts are called
 * beasts here; which of them the items can activate or raise depends on what the player owns.
 */
export class CommonGiftDetailLogic {
  private static _inst: CommonGiftDetailLogic | null = null;

  static get inst(): CommonGiftDetailLogic {
    return (CommonGiftDetailLogic._inst ??= new CommonGiftDetailLogic());
  }

  // Kinds of sections, one for each use of items. `HeroData.getHeroAry` also takes the kinds 0 to 4, and
  // `CampData.getArmyAry` the kinds 5 to 8.
  static readonly TYPE_HERO_STAT_UP = 0;
  static readonly TYPE_HERO_JUEXING = 1;
  static readonly TYPE_HERO_TIANFU = 2;
  static readonly TYPE_HERO_JINJIE = 3;
  static readonly TYPE_HERO_SKILL = 4;
  static readonly TYPE_ARMY_STAR = 5;
  static readonly TYPE_ARMY_JUEXING = 6;
  static readonly TYPE_ARMY_XILIAN = 7;
  static readonly TYPE_ARMY_JIACHI = 8;
  static readonly TYPE_ZHENFA = 10;
  static readonly TYPE_SHENSHOU_UP = 11;
  static readonly TYPE_SHENSHOU_ACTIVE = 12;
  static readonly TYPE_SHENSHOU_UPSTAR = 13;
  static readonly TYPE_JUNXIAN = 14;
  static readonly TYPE_SHENQI_ZHULI = 15;
  static readonly TYPE_SHENQI_CUILIAN = 16;
  static readonly TYPE_MINISTER_POWER = 17;
  static readonly TYPE_COPY = 18;

  /**
   * Groups the items of a gift by their use. Returns the sections in ascending order of `kind`. `rewards`:
   * "reward,reward|box,box". From each box the player chooses one reward, so all its contents are included.
   */
  getInitData(rewards: string): GiftSection[] {
    const [fixedRewards, boxes = ''] = rewards.split('|');
    const possibleRewards = [...splitList(fixedRewards), ...splitList(boxes).flatMap((box) => choicesOf(box))];
    const sections = new Map<number, GiftItem[]>();
    for (const item of possibleRewards.map((reward) => reward.split(':'))) {
      const isItem = Number(item[0]) === D.COST_TYPE_ITEM;
      const kind = isItem ? this.kindOf(item) : null;
      if (kind !== null) sections.set(kind, [...(sections.get(kind) ?? []), item]);
    }
    return [...sections].sort(([a], [b]) => a - b);
  }

  /** What an item is used for, as one of the `TYPE_` constants; null if the gift details do not list its use. */
  private kindOf(item: GiftItem): number | null {
    const [, itemId] = item;
    const id = Number(itemId);
    const row = itemRow(id);
    const Kind = CommonGiftDetailLogic;
    if (!row || row.type === RESOURCE_TYPE) return null;
    const isCopyCard = /^(hero|army)quality:/.test(row.data);
    if (isCopyCard) return Kind.TYPE_COPY;
    if (row.type === D.ITEM_TYPE_HERO_FRAGMENT || UNIVERSAL_HERO_SOULS.includes(id)) return Kind.TYPE_HERO_STAT_UP;
    if (row.type === D.ITEM_TYPE_ARMY_FRAGMENT || UNIVERSAL_TROOP_SOULS.includes(id)) return Kind.TYPE_ARMY_STAR;
    if (row.type === D.HERO_TALENT_STO) return Kind.TYPE_HERO_TIANFU;
    if (row.type === D.ITEM_TYPE_MOUNTS_FRAGMENT) {
      const beastToActivate = this.godHorseCanActivity([item]);
      return beastToActivate ? Kind.TYPE_SHENSHOU_ACTIVE : Kind.TYPE_SHENSHOU_UPSTAR;
    }
    // All remaining items are the price of an improvement, or have no use that is listed.
    return KINDS_OF_ITEMS.get(id) ?? improvementPaidWith(id);
  }

  /**
   * The first beast (a mount) that the player does not own and could activate with these items and those in his bag.
   */
  godHorseCanActivity(items: readonly GiftItem[]): HorseRow | undefined {
    return beasts().find(({ id: beast, assembleItem }) => {
      const [, neededItem, neededCount] = assembleItem.split(':').map(Number);
      const givenCount = items
        .filter(([, id]) => Number(id) === neededItem)
        .reduce((sum, [, , count]) => sum + Number(count), 0);
      const isOwned = beast in CharData.m_mountStar;
      return givenCount > 0 && !isOwned && CharData.getResValue(neededItem) + givenCount >= neededCount;
    });
  }

  /** The first beast whose stars these items can raise, and its current number of stars. */
  godHorseCanStarUp(items: readonly GiftItem[]): [HorseRow, number] | undefined {
    const row = beasts().find(({ cost_star }) => items.some((item) => Number(item[1]) === cost_star));
    return row && [row, CharData.m_mountStar[row.id] ?? 0];
  }
}

/** Kinds of items that have a single use. */
const KINDS_OF_ITEMS = new Map<number, number>([
  // Awakening of heroes.
  [D.HERO_JX_STONE, CommonGiftDetailLogic.TYPE_HERO_JUEXING],
  [D.HERO_JX_STONEPIECE, CommonGiftDetailLogic.TYPE_HERO_JUEXING],
  [D.HERO_SKILL_ID, CommonGiftDetailLogic.TYPE_HERO_SKILL],
  // Awakening, refinement and support of troop types.
  [D.ARMY_JXSTONE, CommonGiftDetailLogic.TYPE_ARMY_JUEXING],
  [D.ARMY_JXSTONE_PIECE, CommonGiftDetailLogic.TYPE_ARMY_JUEXING],
  [D.ARMY_XILIAN_ITEM, CommonGiftDetailLogic.TYPE_ARMY_XILIAN],
  [D.ARMY_ZHUFU_ITEM, CommonGiftDetailLogic.TYPE_ARMY_JIACHI],
]);

/** The kind of improvement that costs this item; null if there is none. */
function improvementPaidWith(item: number): number | null {
  const improvement = improvementCosts().find(([, costs]) => costs.some((cost) => firstItemOf(cost) === item));
  return improvement?.[0] ?? null;
}

/** The prices of improvements whose items can only be found in the tables, by kind of section. */
function improvementCosts(): [kind: number, costs: string[]][] {
  const Kind = CommonGiftDetailLogic;
  const T = TemplateReader;
  const heroTraining = T.getTemplateArray(T.HEROTRAIN).flatMap((row) => [row.item1, row.item2, row.item3, row.item4]);
  const newTactics = T.getTemplateArray(T.METHOD).map(({ cost }) => cost);
  const tacticUpgrades = T.getTemplateArray(T.METHOD_ITEM).map(({ upCost }) => upCost);
  const beastLevels = T.getTemplateArray(T.HORSELV).map(({ cost }) => cost);
  const militaryRanks = T.getTemplateArray(T.MILITARY).map(({ upCost }) => upCost);
  const artifactLevels = T.getTemplateArray(T.TEMPLE_LEVEL).map(({ cost }) => cost);
  const refinementTables = [...T.getTemplateArray(T.TEMPLEWEPCL), ...T.getTemplateArray(T.TEMPLEWEPCL_UPGRADE)];
  const artifactRefinements = refinementTables.map(({ cost }) => cost);
  const officePowers = T.getTemplateArray(T.MINISTERPOWER).map(({ cost }) => cost);
  return [
    [Kind.TYPE_HERO_JINJIE, heroTraining],
    [Kind.TYPE_ZHENFA, [...newTactics, ...tacticUpgrades]],
    [Kind.TYPE_SHENSHOU_UP, beastLevels],
    [Kind.TYPE_JUNXIAN, militaryRanks],
    [Kind.TYPE_SHENQI_ZHULI, artifactLevels],
    [Kind.TYPE_SHENQI_CUILIAN, artifactRefinements],
    [Kind.TYPE_MINISTER_POWER, officePowers],
  ];
}

const beasts = () => TemplateReader.getTemplateArray(TemplateReader.HORSE);
/** Id of the first item in a price: "type:id:count,…". */
const firstItemOf = (cost: string) => Number(cost.split(',')[0].split(':')[1]);
