import { godHorseCanActivity } from './giftBeasts';
import { GameDataConfig as D } from '../../core/GameDataConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';
import { choicesOf } from '../../ui/widgets/boxContents';

/** Type, id and count of an item. */
export type GiftItem = string[];
/**
 * Section of the gift details: a use of items (`kind`, one of the `TYPE_` constants) and the gift's items for this use.
 */
export type GiftSection = [kind: number, items: GiftItem[]];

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
 * Finds out what this player can do with the items of a gift (`getInitData`). The use of an item follows from its type,
 * from its id (`KINDS_OF_ITEMS`), or from the tables with the prices of improvements (`improvementPaidWith`).
 */
export class CommonGiftDetailLogic {
  private static _inst: CommonGiftDetailLogic | null = null;

  static get inst(): CommonGiftDetailLogic {
    return (CommonGiftDetailLogic._inst ??= new CommonGiftDetailLogic());
  }

  // Kinds of sections, one for each use of items. `HeroData.getHeroAry` finds the heroes for a section of the kinds 0
  // to 4, and `CampData.getArmyAry` the troop types for the kinds 5 to 8.
  static readonly TYPE_HERO_STAT_UP = 0; // stars of heroes
  static readonly TYPE_HERO_JUEXING = 1; // awakening of heroes
  static readonly TYPE_HERO_TIANFU = 2; // talents
  static readonly TYPE_HERO_JINJIE = 3; // training of heroes
  static readonly TYPE_HERO_SKILL = 4; // skills
  static readonly TYPE_ARMY_STAR = 5; // stars of troop types
  static readonly TYPE_ARMY_JUEXING = 6; // awakening of troop types
  static readonly TYPE_ARMY_XILIAN = 7; // refinement of troop types
  static readonly TYPE_ARMY_JIACHI = 8; // support for troop types
  static readonly TYPE_ZHENFA = 10; // tactics
  static readonly TYPE_SHENSHOU_UP = 11; // levels of beasts (mounts)
  static readonly TYPE_SHENSHOU_ACTIVE = 12; // new beasts
  static readonly TYPE_SHENSHOU_UPSTAR = 13; // stars of beasts
  static readonly TYPE_JUNXIAN = 14; // military ranks
  static readonly TYPE_SHENQI_ZHULI = 15; // levels of artifacts
  static readonly TYPE_SHENQI_CUILIAN = 16; // refinement of artifacts
  static readonly TYPE_MINISTER_POWER = 17; // powers of offices
  static readonly TYPE_COPY = 18; // cards that copy a hero or troop type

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
      const beastToActivate = godHorseCanActivity([item]);
      return beastToActivate ? Kind.TYPE_SHENSHOU_ACTIVE : Kind.TYPE_SHENSHOU_UPSTAR;
    }
    // All remaining items are the price of an improvement, or have no use that is listed.
    return KINDS_OF_ITEMS.get(id) ?? improvementPaidWith(id);
  }
}

/** Kinds of items that have a single use. */
const KINDS_OF_ITEMS = new Map<number, number>([
  [D.HERO_JX_STONE, CommonGiftDetailLogic.TYPE_HERO_JUEXING],
  [D.HERO_JX_STONEPIECE, CommonGiftDetailLogic.TYPE_HERO_JUEXING],
  [D.HERO_SKILL_ID, CommonGiftDetailLogic.TYPE_HERO_SKILL],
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

/** Id of the first item in a price: "type:id:count,…". */
const firstItemOf = (cost: string) => Number(cost.split(',')[0].split(':')[1]);
