/*
 * Fills a list of gift uses, where the kind of a section picks a layout and a matching function
 * below writes the player's current progress into it. `onDisplay` stores the sections and sets the
 * length of the list, whose renderer `drawSection` takes a component from `idle` or creates one,
 * fills it and puts it into the cell. When the window hides, the components move from `used` back
 * to `idle` for the next opening. The `show…` functions keep no state: they look up levels, stars
 * and names in the logic classes and tables whenever a section is drawn.
 */
import { numberSetting } from '../core/numberSetting';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { levelsOf, posts, powerRow } from '../court/palace/powers';
import { TempleArtifactLogic } from '../court/TempleArtifactLogic';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { UiPackage } from '../engine/ui/UiPackage';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { TacticalData } from '../hero/tactics/TacticalData';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { MilitaryLogic, rankOf } from '../player/MilitaryLogic';
import { rowsOfRank } from '../player/militaryRows';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { fillRewards } from '../ui/widgets/rewardStrip';
import type { CommonGiftDetailData } from './CommonGiftDetailData';
import { CommonGiftDetailLogic as Kind, type GiftItem, type GiftSection } from './CommonGiftDetailLogic';

/**
 * Id of a setting, not the limit itself: `showCopied` reads the limit through `numberSetting`.
 */
const MOST_COPIED = 105050;
const SPIRIT = 'ui://UIAni/ani_godSprite';
/**
 * Splits the kinds drawn with `com_hero`: those below this one are about heroes, the others about
 * troops. This relies on the numeric order of the `TYPE_` constants.
 */
const FIRST_TROOP_KIND = Kind.TYPE_ARMY_STAR;

type Name =
  | 'com_hero'
  | 'com_copy'
  | 'com_method'
  | 'com_military'
  | 'com_horse'
  | 'com_godweapon'
  | 'com_MinisterPower';

/** Name of the component that draws a section, by kind. Kinds that are missing here use `com_hero`. */
const COMPONENTS: Partial<Record<number, Name>> = {
  [Kind.TYPE_ZHENFA]: 'com_method',
  [Kind.TYPE_SHENSHOU_UP]: 'com_horse',
  [Kind.TYPE_SHENSHOU_ACTIVE]: 'com_horse',
  [Kind.TYPE_SHENSHOU_UPSTAR]: 'com_horse',
  [Kind.TYPE_JUNXIAN]: 'com_military',
  [Kind.TYPE_SHENQI_ZHULI]: 'com_godweapon',
  [Kind.TYPE_SHENQI_CUILIAN]: 'com_godweapon',
  [Kind.TYPE_MINISTER_POWER]: 'com_MinisterPower',
  [Kind.TYPE_COPY]: 'com_copy',
};

interface Unit {
  id: number | string;
  lv: number;
  star: number;
}

/** Shows what the player can do with the items of a gift, in one section for each use. */
export class CommonGiftDetail extends QF_Window<'PayGift/com_gift'> {
  /** Text ids of the section titles for heroes and troops, by kind. */
  static readonly LANGUAID: readonly TextId[] = [
    202002, 202020, 204019, 201003, 105052, 212220, 202021, 212218, 212219,
  ];

  private sections: GiftSection[] = [];
  /**
   * Components that are in no cell, by layout name, ready to be reused.
   */
  private readonly idle = new Map<Name, UiComponent[]>();
  /**
   * Components that are in cells now, each with its layout name, so that `putBack` knows where to
   * file it.
   */
  private readonly used: [Name, UiComponent][] = [];

  constructor() {
    super('PayGift/com_gift');
    this.view.getChild('lst_tips').setRenderer(this, this.drawSection);
  }

  override onDisplay(record: CommonGiftDetailData): boolean {
    super.onDisplay(record);
    // Must be stored before `numItems` is set, because the renderer reads the sections by index.
    this.sections = record.itemTypeArr;
    this.view.getChild('lst_tips').numItems = this.sections.length;
    return true;
  }

  override onHide(): void {
    super.onHide();
    // The components leave their cells before the list is emptied, so the list does not drop cells
    // that still contain them.
    this.putBack();
    this.view.getChild('lst_tips').numItems = 0;
  }

  private putBack(): void {
    // `splice(0)` returns the entries and empties `used` in one step, so a second call finds
    // nothing to put back.
    for (const [name, component] of this.used.splice(0)) {
      component.removeFromParent();
      this.idle.set(name, [...(this.idle.get(name) ?? []), component]);
    }
  }

  private drawSection(index: number, cell: UiOf<'PayGift/com_gift.lst_tips_item'>): void {
    const [kind, items] = this.sections[index];
    const name = COMPONENTS[kind] ?? 'com_hero';
    // `pop` gives undefined both for a name without a list and for an empty list; a new component
    // is created in either case.
    const component = this.idle.get(name)?.pop() ?? (UiPackage.create('PayGift', name) as UiComponent);
    this.used.push([name, component]);
    fill(name, component, kind, items);
    // The child `lod` only marks the position; the component is added to the cell itself.
    const place = cell.getChild('lod');
    component.setXY(place.x, place.y);
    cell.addChild(component);
    // Joins the items back into the text form of rewards: [["3","20","5"],["3","21","1"]] becomes
    // "3:20:5,3:21:1".
    fillRewards(cell.getChild('lst_item'), items.map((item) => item.join(':')).join(','));
  }
}

/**
 * The casts rely on the name matching the component, so both must come from the same lookup. The
 * last branch takes every name not tested before it; a new layout needs its own branch above.
 */
function fill(name: Name, component: UiComponent, kind: number, items: GiftItem[]): void {
  if (name === 'com_hero') showUnits(component as UiOf<'PayGift/com_hero'>, kind, items);
  else if (name === 'com_copy') showCopied(component as UiOf<'PayGift/com_copy'>, items);
  else if (name === 'com_method') showTactic(component as UiOf<'PayGift/com_method'>, items);
  else if (name === 'com_military') showRank(component as UiOf<'PayGift/com_military'>);
  else if (name === 'com_godweapon') showArtifact(component as UiOf<'PayGift/com_godweapon'>, kind);
  else if (name === 'com_MinisterPower') showPower(component as UiOf<'PayGift/com_MinisterPower'>);
  else showBeast(component as UiOf<'PayGift/com_horse'>, kind, items);
}

function drawUnits(list: UiList, type: number, units: readonly Unit[]): void {
  list.itemRenderer = (index: number, slot: UiComponent) => {
    const { id, lv, star } = units[index];
    ComSlot.setComSlot(slot, `${type}:${id}:${lv}`, true, star);
  };
  list.numItems = units.length;
}

function showUnits(section: UiOf<'PayGift/com_hero'>, kind: number, items: GiftItem[]): void {
  // The kind is the index into `LANGUAID`, so the order of that array must follow the constants:
  // kind 5, the first troop kind, gets 212220.
  section.getChild('title').text = TemplateReader.getLanguageById(CommonGiftDetail.LANGUAID[kind]);
  const isTroop = kind >= FIRST_TROOP_KIND;
  const units = isTroop ? CampData.inst.getArmyAry(items, kind) : HeroData.getHeroAry(items, kind);
  drawUnits(section.getChild('lst_hero'), isTroop ? ComSlot.ARMY : ComSlot.HERO, units);
}

/** Shows the heroes or troop types that the item can copy. The `data` of the item contains their kind and grade. */
function showCopied(section: UiOf<'PayGift/com_copy'>, items: GiftItem[]): void {
  // Data such as "armyquality:5" gives "armyquality" and "5". Without a row, the grade is
  // undefined and becomes NaN below, which equals no grade, so the list stays empty.
  const [what, grade] = (itemRow(items[0]?.[1])?.data ?? '').split(':');
  const isTroop = what === 'armyquality';
  const units: Unit[] = isTroop
    ? CampData.inst.getArmyData().filter(({ quality }) => quality === Number(grade))
    : Object.values(HeroData.getHero()).filter(({ potential }) => potential === Number(grade));
  // Level 1 and no stars are fixed values here, independent of what the player has reached with
  // these units.
  const shown = units.slice(0, numberSetting(MOST_COPIED)).map(({ id }) => ({ id, lv: 1, star: 0 }));
  drawUnits(section.getChild('lst_hero'), isTroop ? ComSlot.ARMY : ComSlot.HERO, shown);
}

function showTactic(section: UiOf<'PayGift/com_method'>, items: GiftItem[]): void {
  // The second type is asked only if the first yields null or undefined.
  const found = TacticalData.inst.getItemSuggestByType(1, items) ?? TacticalData.inst.getItemSuggestByType(2, items);
  if (!found) return;
  // If the suggestion has no fourth value, `most` is 0 and no star places are drawn.
  const [row, level, star, most = 0] = found;
  // A level of 0 selects the second title and also hides the stars at the end of this function.
  section.getChild('title').text = TemplateReader.getLanguageById(level ? 108484 : 108495);
  section.getChild('lod_method').url = ResConfig.getTacticalIcon(row.icon);
  section.getChild('text_method_lv').text = TemplateReader.getLanguageById2(Text.NAME_AND_LEVEL, row.name, level);
  showStars(section.getChild('com_method_star'), star, most);
  section.getChild('com_method_star').visible = level > 0;
}

function showRank(section: UiOf<'PayGift/com_military'>): void {
  const id = MilitaryLogic.inst.m_nTemID;
  section.getChild('title').text = TemplateReader.getLanguageById(108488);
  section.getChild('lod_military').url = ResConfig.getMilitaryIcon(rankOf(id));
  section.getChild('text_military_lv').text = TemplateReader.getTemplateById(TemplateReader.MILITARY, id)?.name ?? '';
  // The last two digits of the id are the number of stars, and a rank has one star place fewer
  // than it has rows. With id 1203 and six rows, three of five places are filled.
  showStars(section.getChild('com_starMilitary'), id % 100, rowsOfRank(rankOf(id)).length - 1);
}

/** Draws `most` stars, of which the first `star` are filled. */
function showStars(places: UiOf<'PayGift/star_places'>, star: number, most: number): void {
  const list = places.getChild('lst_star');
  list.itemRenderer = (index: number, place: UiOf<'PayGift/star_places.lst_star_item'>) =>
    place.setPage('c_type', index < star);
  list.numItems = most;
}

/**
 * For `TYPE_SHENQI_ZHULI`, shows the level that all artifacts share; otherwise, the artifact with the highest
 * refinement.
 */
function showArtifact(section: UiOf<'PayGift/com_godweapon'>, kind: number): void {
  const isLevel = kind === Kind.TYPE_SHENQI_ZHULI;
  section.setPage('c_state', isLevel ? 0 : 1);
  if (isLevel) {
    section.getChild('title').text = TemplateReader.getLanguageById(108499);
    section.getChild('lod_godweapon').url = SPIRIT;
    section.getChild('text_godweapon_lv').text = TemplateReader.getLanguageById2(108494, TempleArtifactLogic.ArtiLv);
    return;
  }
  const best = TempleArtifactLogic.getCuiLianLv();
  const row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, best?.id);
  if (!best || !row) return;
  section.getChild('title').text = TemplateReader.getLanguageById2(108500, row.name);
  section.getChild('lod_godweapon').url = ResConfig.getIconTempleWeaponUrl(best.id);
  section.getChild('text_godweapon_name').text = row.name;
  section.getChild('com_godweapon_star').setPage('c_star', best.rank);
}

/** Shows the office at court with the lowest power, among the offices whose power can still be raised. */
function showPower(section: UiOf<'PayGift/com_MinisterPower'>): void {
  // Levels are compared without the digit of the office; whole ids would favour offices with low
  // numbers. For powers 110 and 203 the levels are 10 and 3, so the second office is chosen. On a
  // tie, the office that comes first in `posts()` wins.
  const [weakest] = posts()
    .map(({ id, name }) => ({ id, name, power: levelsOf(id).own }))
    .filter(({ power }) => powerRow(power + 1))
    .sort((a, b) => levelOf(a.power) - levelOf(b.power));
  // `weakest` is undefined if the filter leaves no office, hence the optional access.
  const row = powerRow(weakest?.power);
  if (!row) return;
  // Pages count from 0 and offices from 1, so office 1 uses page 0.
  section.setPage('c_minister', weakest.id - 1);
  section.getChild('title').text = TemplateReader.getLanguageById2(108552, weakest.name);
  section.getChild('text_MinisterPower_lv').text = row.name;
  section.getChild('com_MinisterPower_star').setPage('c_star', row.star);
}

/**
 * Level of an office's power, from the id of the power: the first digit is the number of the office, the rest is the
 * level.
 */
const levelOf = (power: number) => Number(String(power).slice(1));

function showBeast(section: UiOf<'PayGift/com_horse'>, kind: number, items: GiftItem[]): void {
  // Set only for raising stars; for the other kinds it stays undefined, and the star display below
  // falls back to 0.
  const grows = kind === Kind.TYPE_SHENSHOU_UPSTAR ? Kind.inst.godHorseCanStarUp(items) : undefined;
  // For activation, the beast comes from the items alone, without a fallback. For the other kinds,
  // the mount the player has selected is used unless the items can raise the stars of a beast.
  const beast =
    kind === Kind.TYPE_SHENSHOU_ACTIVE
      ? Kind.inst.godHorseCanActivity(items)
      : (grows?.[0] ?? TemplateReader.getTemplateById(TemplateReader.HORSE, CharData.mount.Sel));
  const [title, page]: [TextId, number] =
    kind === Kind.TYPE_SHENSHOU_ACTIVE ? [108497, 0] : kind === Kind.TYPE_SHENSHOU_UP ? [108498, 1] : [108496, 2];
  section.getChild('title').text = TemplateReader.getLanguageById(title);
  section.setPage('c_state', page);
  // The level is looked up by `mount.Idx`, not by the beast shown, so it is the same for all three
  // kinds. It is left blank if the table has no such row.
  section.getChild('text_horse_lv').text = String(
    TemplateReader.getTemplateById(TemplateReader.HORSELV, CharData.mount.Idx)?.lv ?? '',
  );
  section.getChild('com_star').setPage('c_star', grows?.[1] ?? 0);
  if (beast)
    ComSlot.setComSlot(section.getChild('com_slot_horse'), `${ComSlot.HORSE}:${beast.id}:0`, false)
      .setShowName(true)
      .setName(beast.name);
}
