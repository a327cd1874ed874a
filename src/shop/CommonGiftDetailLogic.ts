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
type HorseRow = RowOf<typeof TemplateReader.HORSE>;

/**
 * Item type of resources such as gold and silver. The gift details do not list what they can be used for, because they
 * have too many uses.
 */
const RESOURCE = 1;
const SOULS: readonly number[] = [
  D.HERO_SOUL,
  D.HERO_USESOUL,
  D.HERO_LEGENGDSOUL,
  D.HERO_GODSOUL,
  D.HERO_SELECT_BOX,
  D.HERO_USESELECT_BOX,
  D.HERO_LEGENGDSELECT_BOX,
  D.HERO_GODSSELECT_BOX,
];
const TROOP_SOULS: readonly number[] = [D.ARMY_SOUL, D.ARMY_USESOUL, D.ARMY_LENGEDSOUL, D.ARMY_GODSOUL];

/** Finds out what this player can do with the items of a gift. */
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

  /** Groups the items of a gift by their use. Returns the sections in ascending order of `kind`. */
  getInitData(rewards: string): GiftSection[] {
    const [fixed, boxes = ''] = rewards.split('|');
    const items = [...splitList(fixed), ...splitList(boxes).flatMap((box) => choicesOf(box))].map((entry) =>
      entry.split(':'),
    );
    const sections = new Map<number, GiftItem[]>();
    for (const item of items) {
      const kind = Number(item[0]) === D.COST_TYPE_ITEM ? this.kindOf(item) : null;
      if (kind !== null) sections.set(kind, [...(sections.get(kind) ?? []), item]);
    }
    return [...sections].sort(([a], [b]) => a - b);
  }

  private kindOf(item: GiftItem): number | null {
    const id = Number(item[1]);
    const row = itemRow(id);
    const Kind = CommonGiftDetailLogic;
    if (!row || row.type === RESOURCE) return null;
    if (/^(hero|army)quality:/.test(row.data)) return Kind.TYPE_COPY;
    if (row.type === D.ITEM_TYPE_HERO_FRAGMENT || SOULS.includes(id)) return Kind.TYPE_HERO_STAT_UP;
    if (row.type === D.ITEM_TYPE_ARMY_FRAGMENT || TROOP_SOULS.includes(id)) return Kind.TYPE_ARMY_STAR;
    if (row.type === D.HERO_TALENT_STO) return Kind.TYPE_HERO_TIANFU;
    if (row.type === D.ITEM_TYPE_MOUNTS_FRAGMENT)
      return this.godHorseCanActivity([item]) ? Kind.TYPE_SHENSHOU_ACTIVE : Kind.TYPE_SHENSHOU_UPSTAR;
    switch (id) {
      case D.HERO_JX_STONE:
      case D.HERO_JX_STONEPIECE:
        return Kind.TYPE_HERO_JUEXING;
      case D.HERO_SKILL_ID:
        return Kind.TYPE_HERO_SKILL;
      case D.ARMY_JXSTONE:
      case D.ARMY_JXSTONE_PIECE:
        return Kind.TYPE_ARMY_JUEXING;
      case D.ARMY_XILIAN_ITEM:
        return Kind.TYPE_ARMY_XILIAN;
      case D.ARMY_ZHUFU_ITEM:
        return Kind.TYPE_ARMY_JIACHI;
    }
    const T = TemplateReader;
    const costs: [number, string[]][] = [
      [
        Kind.TYPE_HERO_JINJIE,
        T.getTemplateArray(T.HEROTRAIN).flatMap(({ item1, item2, item3, item4 }) => [item1, item2, item3, item4]),
      ],
      [
        Kind.TYPE_ZHENFA,
        [
          ...T.getTemplateArray(T.METHOD).map(({ cost }) => cost),
          ...T.getTemplateArray(T.METHOD_ITEM).map(({ upCost }) => upCost),
        ],
      ],
      [Kind.TYPE_SHENSHOU_UP, T.getTemplateArray(T.HORSELV).map(({ cost }) => cost)],
      [Kind.TYPE_JUNXIAN, T.getTemplateArray(T.MILITARY).map(({ upCost }) => upCost)],
      [Kind.TYPE_SHENQI_ZHULI, T.getTemplateArray(T.TEMPLE_LEVEL).map(({ cost }) => cost)],
      [
        Kind.TYPE_SHENQI_CUILIAN,
        [...T.getTemplateArray(T.TEMPLEWEPCL), ...T.getTemplateArray(T.TEMPLEWEPCL_UPGRADE)].map(({ cost }) => cost),
      ],
      [Kind.TYPE_MINISTER_POWER, T.getTemplateArray(T.MINISTERPOWER).map(({ cost }) => cost)],
    ];
    return costs.find(([, texts]) => texts.some((text) => firstItem(text) === id))?.[0] ?? null;
  }

  /**
   * The first beast (a mount) that the player does not own and could activate with these items and those in his bag.
   */
  godHorseCanActivity(items: readonly GiftItem[]): HorseRow | undefined {
    return beasts().find(({ id, assembleItem }) => {
      const [, item, count] = assembleItem.split(':').map(Number);
      const given = items.filter((one) => Number(one[1]) === item).reduce((sum, one) => sum + Number(one[2]), 0);
      return given > 0 && !(id in CharData.m_mountStar) && CharData.getResValue(item) + given >= count;
    });
  }

  /** The first beast whose stars these items can raise, and its current number of stars. */
  godHorseCanStarUp(items: readonly GiftItem[]): [HorseRow, number] | undefined {
    const row = beasts().find(({ cost_star }) => items.some((item) => Number(item[1]) === cost_star));
    return row && [row, CharData.m_mountStar[row.id] ?? 0];
  }
}

const beasts = () => TemplateReader.getTemplateArray(TemplateReader.HORSE);
const firstItem = (cost: string) => Number(cost.split(',')[0].split(':')[1]);
