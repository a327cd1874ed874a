import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { countryName } from '../../core/countries';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { ceilSafe, floorSafe } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { grayFilter } from '../../engine/Filters';
import type { PointerInfo } from '../../engine/Input';
import { clamp } from '../../engine/clamp';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiLoader } from '../../engine/ui/UiLoader';
import { UiPackage } from '../../engine/ui/UiPackage';
import { OwnerMark } from './ownership';
import { ADD_SIGN, CITY_WAR_SKILL, PHANTOM_SKIN, slotContent, slotPictures, TECH, Corner } from './slotContent';

interface SlotRecord {
  type?: number;
  itemID: number | string;
  itemValue?: number;
  /** Fourth field of the reward entry; left out if it is 0. Slots do not show this value. */
  isSlotBust?: number | string;
  star?: number;
  potential?: number;
  isClick?: boolean;
  heroRank?: number;
}

const PLAIN_QUALITY = 1;
const BOX_MASK = 0.8;
/** Height of the slot for which the corner marks are designed. Lower slots scale the marks down. */
const DESIGN_HEIGHT = 96;
/** Distance of the stars from the left and from the lower edge of a slot with the design's height. */
const STARS_LEFT = 6;
const STARS_BOTTOM = 9;
/** Page of "status" for a reward that is already claimed. */
const DONE_PAGE = 1;
/** Picture of each corner mark, by the number that features pass to `setAngleMark`. */
const ANGLE_MARKS: Readonly<Record<number, string>> = {
  1: 'mark_extra',
  3: 'mark_war',
  4: 'mark_first',
  5: 'mark_legion',
  6: 'mark_double',
  7: 'mark_first',
  8: 'mark_new',
  10: 'mark_worn',
  12: 'mark_new',
  14: 'mark_first',
};
/** Ends of the names of the countries' pictures, by country. */
const COUNTRY_PICTURES = ['', 'yz', 'bo', 'lm'];
/** Id of an entry for a slot that asks the player to choose something. The slot shows a question mark. */
const TO_CHOOSE = 'ask';
const FIRST_PAGE = 0;
/** Pages of "cNum". */
export enum CountPage {
  SHOWN,
  HIDDEN,
}
/** Values of `funid` in the item table for boxes: items that give other items when the player uses them. */
const BOX_FUNIDS: readonly number[] = [
  GameDataConfig.ITEM_USE_FUNID_1,
  GameDataConfig.ITEM_USE_FUNID_2,
  GameDataConfig.ITEM_USE_FUNID_3,
  GameDataConfig.ITEM_USE_FUNID_5,
  GameDataConfig.ITEM_USE_FUNID_11,
  GameDataConfig.ITEM_USE_FUNID_13,
  GameDataConfig.ITEM_USE_FUNID_101,
  GameDataConfig.ITEM_USE_FUNID_108,
];

/**
 * Fills a slot component with one reward entry: kind, id and count joined by ":", such as "3:10002:500". A slot is the
 * small square picture of a reward, and a tap on it explains the reward. A component may lack some of the marks, so any
 * cell with the usual child names can be a slot.
 *
 * `setComSlot` fills a slot. Callers then add marks, as in `ComSlot.setComSlot(cell, entry).setGray(true)`. The next
 * entry in the same slot removes them.
 */
export class ComSlot {
  static readonly ITEM = GameDataConfig.COST_TYPE_ITEM;
  static readonly HERO = GameDataConfig.COST_TYPE_HERO;
  static readonly ARMY = GameDataConfig.COST_TYPE_ARMY;
  static readonly SKILL = GameDataConfig.COST_TYPE_SKILL;
  static readonly SKILLS = GameDataConfig.COST_TYPE_ASKILL;
  static readonly T_SKILLS = GameDataConfig.COST_TYPE_TSKILLS;
  static readonly A_SKILLS = 11;
  static readonly HORSE = GameDataConfig.COST_TYPE_HORSE;
  static readonly PHANTOM_SKIN = PHANTOM_SKIN;
  static readonly TECH = TECH;
  static readonly CBuff = CITY_WAR_SKILL;
  static readonly TYPE_ADD = ADD_SIGN;

  static readonly ICON_BG: readonly string[] = [0, 1, 2, 3, 4, 5, 6, 7].map((quality) => `ui://Common/slot_${quality}`);
  static readonly PIECE_ICON: readonly string[] = slotPictures('piece');
  static readonly HEROSKIN_ICON: readonly string[] = slotPictures('look');
  static readonly IconHunName: string = 'IconHun';

  private static readonly poolMap = new Map<string, ComSlot[]>();
  private static readonly usingMap = new Map<string | number, Map<string | number, ComSlot>>();
  private static readonly wrappers = new WeakMap<UiComponent, ComSlot>();

  /** Name of the component in the UI package `Common`. Slots return to the pool of that name. */
  private cnm = '';
  private kind = 0;
  private id: number | string = 0;
  private count = 0;
  /** Controllers whose page was set for the current entry. The next entry resets them to their first page. */
  private readonly changedControllers = new Set<string>();

  private constructor(readonly m_Icon: UiComponent) {
    ComSlot.wrappers.set(m_Icon, this);
  }

  /**
   * Fills a slot and returns it. A tap on the slot explains the entry, even if it has no count. After
   * `setOnClick(false)`, the component around the slot receives the tap.
   */
  static setComSlot(
    component: UiComponent,
    entry: string | undefined,
    showCount = true,
    star = 0,
    potential = 0,
  ): ComSlot {
    const slot = ComSlot.of(component);
    slot.fill(entry, showCount, star, potential);
    return slot;
  }

  /**
   * Fills a slot from separate values instead of an entry text. For a hero or troop type, `itemValue` is the level. A
   * tap explains the content only with `isClick`.
   */
  static createEx(component: UiComponent | null | undefined, record: SlotRecord): ComSlot | undefined {
    if (!component) return undefined;
    const { type = GameDataConfig.COST_TYPE_ITEM, itemID, itemValue = 0, isSlotBust, star = 0, potential = 0 } = record;
    const hasFourthField = isSlotBust && Number(isSlotBust) !== 0;
    const entry = `${type}:${itemID}:${itemValue}${hasFourthField ? `:${isSlotBust}` : ''}`;
    const slot = ComSlot.setComSlot(component, entry, itemValue >= 1, star, potential);
    slot.setOnClick(record.isClick ?? false);
    return record.heroRank === undefined ? slot : slot.setRankColor(record.heroRank);
  }

  /** Creates a separate slot for the entry in `param`, for icons that fly across the screen. */
  static create(record: Pick<ComPublicData, 'param'>): UiComponent {
    const component = UiPackage.createComponent('Common/Com_Slot_Default')!;
    ComSlot.setComSlot(component, String(record.param)).setOnClick(false);
    return component;
  }

  static clear(component: UiComponent): void {
    ComSlot.of(component).clean();
  }

  private static of(component: UiComponent): ComSlot {
    return ComSlot.wrappers.get(component) ?? new ComSlot(component);
  }

  /**
   * Returns the slot number `index` of a panel, its `owner`. The same slot is returned until the panel gives all its
   * slots back with `clearSlot`. `name` is the slot's component in the UI package `Common`.
   */
  static getSlot(owner: string | number, index: string | number, name = 'Com_Slot_Default'): ComSlot {
    let slotsOfOwner = ComSlot.usingMap.get(owner);
    if (!slotsOfOwner) ComSlot.usingMap.set(owner, (slotsOfOwner = new Map()));
    let slot = slotsOfOwner.get(index);
    if (!slot) {
      slot = ComSlot.poolMap.get(name)?.pop() ?? new ComSlot(UiPackage.create('Common', name) as UiComponent);
      slot.cnm = name;
      slotsOfOwner.set(index, slot);
    }
    return slot;
  }

  /** Takes all slots of a panel back, so that `getSlot` can reuse them. */
  static clearSlot(owner: string | number): void {
    for (const slot of ComSlot.usingMap.get(owner)?.values() ?? []) {
      const { m_Icon } = slot;
      slot.clean();
      m_Icon.offAll();
      m_Icon.removeFromParent();
      m_Icon.setXY(0, 0);
      m_Icon.setScale(1, 1);
      const unusedSlots = ComSlot.poolMap.get(slot.cnm);
      if (unusedSlots) unusedSlots.push(slot);
      else ComSlot.poolMap.set(slot.cnm, [slot]);
    }
    ComSlot.usingMap.delete(owner);
  }

  /**
   * Opens the panel that explains an entry. Equipment, boxes and phantom skins have panels of their own. With `event`,
   * the tap has no other effect.
   */
  static ShowItemInfo(type: number, id: number | string, count = 0, event?: PointerInfo): void {
    event?.stop();
    if (id === TO_CHOOSE) return;
    const item = type === ComSlot.ITEM ? TemplateReader.getTemplateById(TemplateReader.ITEM, id) : undefined;
    const isEquipment = Number(item?.type) === GameDataConfig.ITEM_TYPE_EQUIP;
    const isBox = ComSlot.getItemType(item);
    const phantomSkin = type === ComSlot.PHANTOM_SKIN ? Number(id) : skinOfItem(item);
    if (isEquipment) {
      openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { isShare: true, itemID: Number(id) });
    } else if (item && isBox) {
      showBoxContent(item.id);
    } else if (phantomSkin !== undefined) {
      openPanel(PanelManageIdx.COMMON_PHANTOM_INFOPOPUP, { ptId: phantomSkin });
    } else {
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
        str: [type, id, ...detailFields(type, id, count)].join(':'),
      });
    }
  }

  /** Whether an item is a box whose content can be shown. */
  static getItemType(row: { type: number | string; funid?: number | string } | undefined): boolean {
    return !!row && Number(row.type) === GameDataConfig.ITEM_TYPE_USE && BOX_FUNIDS.includes(Number(row.funid));
  }

  static hideCountry(component: UiComponent): void {
    const sign = component.findChild('lod_countrysign_mark');
    if (sign) sign.visible = false;
  }

  /** Name and picture of a country. Slots have a small picture of their own. */
  static getCountry(country: number | string, small = false): { text: string; icon: string } {
    const picture = COUNTRY_PICTURES[Number(country)];
    if (!picture) return { text: '错误', icon: '' };
    return {
      text: TemplateReader.getLanguageById(countryName(country)),
      icon: `ui://Head/logo_${picture}${small ? '_slot' : ''}`,
    };
  }

  /** Empties the slot. */
  clean(): this {
    const { m_Icon } = this;
    this.setPicture('loader_content', '');
    this.setPicture('lod_bg', ComSlot.ICON_BG[PLAIN_QUALITY]);
    this.setPicture('lod_ani', '');
    this.setPicture('lod_tab', '');
    this.setPicture('lod_countrysign_mark', '');
    for (const name of ['text_num', 'text_name', 'text_addNum']) this.setText(name, '');
    this.setStar(0);
    for (const name of ['equiped', 'status', 'c_bgstar']) m_Icon.setPage(name, FIRST_PAGE);
    m_Icon.findChild(ComSlot.IconHunName)?.dispose();
    this.clearMarks();
    this.setOnClick(false);
    return this;
  }

  /**
   * Shows gained experience as two numbers: the reward itself, and the player's bonus. For other rewards, `show` is
   * false and `gained` is 0, which hides the bonus.
   */
  showAddExp(show: boolean, gained: number): this {
    const bonusLine = this.m_Icon.findChild('text_addNum');
    if (!bonusLine) return this;
    const rate = ManageBasis.CharData.getAddPer() / 10000;
    bonusLine.visible = show && rate !== 0;
    if (!gained) return this;
    const { reward, bonus } = splitExperience(gained, rate);
    this.setText('text_num', ComFunConfig.frameValue(reward));
    bonusLine.text = bonusText(bonus);
    if (!bonus) bonusLine.visible = false;
    return this;
  }

  /** Shows the bonus experience for the amount `base` at the bonus rate `rate`, a fraction of 1. */
  showSetExp(base: number, rate: number): this {
    const bonusLine = this.m_Icon.findChild('text_addNum');
    if (!bonusLine) return this;
    if (rate) bonusLine.text = bonusText(floorSafe(base * rate));
    bonusLine.visible = rate !== 0 && ManageBasis.CharData.lv >= numberSetting(Setting.BONUSES_FROM_LEVEL);
    return this;
  }

  setOnClick(enabled: boolean): this {
    if (enabled) this.m_Icon.onClick(this, this.onTap, [false]);
    else this.m_Icon.offClick(this, this.onTap);
    return this;
  }

  /** For slots in a row that can be selected: a tap explains the entry and also selects the row. */
  setOnClickWithRow(): this {
    this.m_Icon.onClick(this, this.onTap, [true]);
    return this;
  }

  setNum(text: string | number): this {
    this.setText('text_num', String(text));
    return this.showNum(text !== '');
  }

  /** Shows or hides the count. */
  showNum(shown: boolean): this {
    const hasController = this.m_Icon.setPage('cNum', shown ? CountPage.SHOWN : CountPage.HIDDEN);
    if (!hasController) {
      const number = this.m_Icon.findChild('text_num');
      if (number) number.visible = shown;
    }
    return this;
  }

  showlv(shown: boolean): this {
    return this.showNum(shown);
  }

  setName(text: string): this {
    this.setText('text_name', text);
    return this;
  }

  setShowName(shown: boolean): this {
    const hasController = this.m_Icon.setPage('nameShow', shown);
    if (!hasController) {
      const name = this.m_Icon.findChild('text_name');
      if (name) name.visible = shown;
    }
    return this;
  }

  /** Colors the frame and the name by quality. For heroes and troop types, pass the quality in their table plus 1. */
  setcolorByQuality(quality: number): this {
    this.setPicture('lod_bg', ComSlot.ICON_BG[clamp(quality, 0, ComSlot.ICON_BG.length - 1)]);
    const name = this.m_Icon.findChild('text_name');
    if (name) name.color = ResConfig.getTxtQulityColor(quality);
    return this;
  }

  /** Colors the frame and the name by the hero's rank. */
  setRankColor(rank: number): this {
    this.setcolorByQuality(clamp(rank, PLAIN_QUALITY, ComSlot.ICON_BG.length - 1));
    const name = this.m_Icon.findChild('text_name');
    if (name) name.color = ComFunConfig.getHeroGrade(rank).color;
    return this;
  }

  /** Shows the stars of a hero or troop type, 0 for none. */
  setStar(star: number): this {
    const hasStars = star > 0;
    const stars = (this.m_Icon.findChild('star') as UiComponent | null) ?? (hasStars ? this.addStars() : null);
    if (!stars) return this;
    stars.visible = hasStars;
    stars.setPage('c_star', star);
    return this;
  }

  /** Creates the column of stars at the left edge of the slot. */
  private addStars(): UiComponent {
    const stars = UiPackage.createComponent('Common/star_column')!;
    stars.name = 'star';
    stars.touchable = false;
    const scale = Math.min(1, this.m_Icon.height / DESIGN_HEIGHT);
    stars.setScale(scale, scale);
    stars.setXY(STARS_LEFT * scale, this.m_Icon.height - (stars.height + STARS_BOTTOM) * scale);
    return this.m_Icon.addChild(stars);
  }

  /** Shows the stars, with a flash for the new one. */
  setStarAni(star: number): this {
    this.setStar(star);
    const flash = this.showMark('star', true, 'ani_item') as UiObjectWithFrames | null;
    flash?.setPlaySettings(0, -1, 1, -1, Callback.of(this, this.showMark, ['star', false]));
    return this;
  }

  /** Shows a corner mark, see `ANGLE_MARKS`. 0 shows none. */
  setAngleMark(mark: number): this {
    for (const [number, picture] of Object.entries(ANGLE_MARKS))
      this.showMark(`angle_${number}`, Number(number) === mark, picture);
    return this;
  }

  /** Marks a reward that the player has already claimed. */
  setReceive(received: number | boolean): this {
    return this.setPageOrMark('status', Number(received) === 1 ? DONE_PAGE : FIRST_PAGE, 'done');
  }

  showReceive(received: number | boolean): this {
    return this.setReceive(received);
  }

  setCountryVisible(visible: boolean): this {
    const sign = this.m_Icon.findChild('lod_countrysign_mark');
    if (sign) sign.visible = visible;
    return this;
  }

  setGray(gray: boolean): this {
    this.m_Icon.filters = gray ? [grayFilter()] : null;
    return this;
  }

  setIsWear(worn: boolean): this {
    return this.setPageOrMark('equiped', worn ? 1 : 0, 'worn');
  }

  setHideLodAni(hidden: boolean): this {
    const layer = this.m_Icon.findChild('lod_ani');
    if (layer) layer.visible = !hidden;
    return this;
  }

  setHideAni(hidden: boolean): this {
    if (!hidden) this.setPicture('lod_ani', 'ui://Head/ani_inSide');
    return this.setHideLodAni(hidden);
  }

  showSecondAniSlot(shown: boolean): this {
    this.setPicture('lod_ani', shown ? 'ui://Head/ani_potential' : '');
    return this;
  }

  showAcquired(owned: boolean): this {
    return this.setPageOrMark('c_herostate', owned ? OwnerMark.OWNED : OwnerMark.NONE, 'have');
  }

  showNotObtained(missing: boolean): this {
    return this.setPageOrMark('c_herostate', missing ? OwnerMark.MISSING : OwnerMark.NONE, 'lack');
  }

  showActive(page: number): this {
    return this.setPageOrMark('c_active', page);
  }

  showPerfect(shown: boolean): this {
    this.showMark('perfect', shown, 'mark_first');
    return this;
  }

  /** Marks an item that can be found for a limited time only. */
  showCTime(shown: boolean): this {
    this.showMark('time', shown);
    return this;
  }

  /** Marks an item that is dropped only by monsters above the player's level. */
  showTopTen(shown: boolean): this {
    this.showMark('above', shown);
    return this;
  }

  setSkillUp(shown: boolean): this {
    this.showMark('upgraded', shown);
    return this;
  }

  setCityXW(page: number): this {
    this.showMark('city', page === 1);
    return this;
  }

  setCityTxt(text: string): this {
    const city = this.showMark('city', text !== '') as UiComponent | null;
    const title = city?.findChild('title');
    if (title) title.text = text;
    return this;
  }

  showDead(dead: boolean): this {
    return this.setPageOrMark('c_dead', dead ? 1 : 0, 'dead');
  }

  showHp(percent: number, visible = true): this {
    const bar = this.showMark('hp', visible) as (UiComponent & { value: number }) | null;
    if (bar) bar.value = percent;
    return this;
  }

  /**
   * Shows a reward entry, and resets what the previous entry has left in the slot. `potential` is shown in the corner.
   */
  private fill(entry: string | undefined, showCount: boolean, star: number, potential: number): void {
    if (!entry) return void this.clean();
    this.readEntry(entry);
    this.clearMarks();
    const content = slotContent(this.kind, this.id);
    this.showPictures(content);
    fillCorner(this.m_Icon, content, potential);
    writeName(this.m_Icon, content);
    this.hideExpBonus();
    this.showCountOrStars(showCount, star);
    this.setOnClick(true);
  }

  /** Shows the picture of the entry, its background in the color of the quality, and the sign of its country. */
  private showPictures({ picture, quality, country }: ReturnType<typeof slotContent>): void {
    this.setPicture('loader_content', this.id === TO_CHOOSE ? 'ui://Common/ask_sign' : picture);
    const backgroundQuality = this.kind === ComSlot.ITEM ? quality : PLAIN_QUALITY;
    this.setPicture('lod_bg', ComSlot.ICON_BG[backgroundQuality]);
    this.setPicture('lod_countrysign_mark', country ? ComSlot.getCountry(country, true).icon : '');
    this.setCountryVisible(true);
  }

  private hideExpBonus(): void {
    const bonusLine = this.m_Icon.findChild('text_addNum');
    if (bonusLine) bonusLine.visible = false;
  }

  /** Reads "kind:id:count". The glow of the previous entry stays if nothing changes, so that it does not restart. */
  private readEntry(entry: string): void {
    const [kind, id, count = ''] = entry.split(':');
    const isOtherContent = this.kind !== Number(kind) || String(this.id) !== id;
    if (isOtherContent) this.setPicture('lod_ani', '');
    this.kind = Number(kind);
    this.id = id === TO_CHOOSE ? id : Number(id);
    this.count = Number(count) || 0;
  }

  /** Shows count and stars. In an entry of the kind `COST_TYPE_HERO_STAR`, the count is the hero's number of stars. */
  private showCountOrStars(showCount: boolean, star: number): void {
    const isCountOfStars = this.kind === GameDataConfig.COST_TYPE_HERO_STAR;
    const hasCount = showCount && this.count > 0 && !isCountOfStars;
    if (hasCount) this.setText('text_num', countText(this.kind, this.count));
    this.showNum(hasCount);
    this.setStar(star || (isCountOfStars ? this.count : 0));
  }

  private onTap(choosesRow: boolean, event: PointerInfo): void {
    ComSlot.ShowItemInfo(this.kind, this.id, this.count, choosesRow ? undefined : event);
  }

  /**
   * Sets a page of the component's own controller. If it has no such controller, shows `mark` over the slot instead,
   * except for the first page.
   */
  private setPageOrMark(controller: string, page: number, mark?: string): this {
    const hasController = this.m_Icon.setPage(controller, page);
    if (hasController) this.changedControllers.add(controller);
    else if (mark) this.showMark(mark, page !== FIRST_PAGE);
    return this;
  }

  /** Shows or hides a mark over the slot. The mark is created from the component `item` when it is first needed. */
  private showMark(name: string, shown: boolean, item = `mark_${name}`): UiComponent | null {
    const childName = `mark_${name}`;
    let mark = this.m_Icon.findChild(childName) as UiComponent | null;
    if (!mark && shown) {
      mark = UiPackage.create('Common', item) as UiComponent | null;
      if (!mark) return null;
      mark.name = childName;
      mark.touchable = false;
      mark.setSize(this.m_Icon.width, this.m_Icon.height);
      this.m_Icon.addChild(mark);
    }
    if (mark) mark.visible = shown;
    return mark;
  }

  /** Hides all marks of the previous entry. */
  private clearMarks(): void {
    for (const controller of this.changedControllers) this.m_Icon.setPage(controller, FIRST_PAGE);
    this.changedControllers.clear();
    for (const child of this.m_Icon.children) if (child.name.startsWith('mark_')) child.visible = false;
  }

  private setPicture(name: string, url: string): void {
    const loader = this.m_Icon.findChild(name);
    if (loader) loader.icon = url;
  }

  private setText(name: string, text: string): void {
    const field = this.m_Icon.findChild(name);
    if (field) field.text = text;
  }
}

type UiObjectWithFrames = UiComponent & {
  setPlaySettings(start: number, end: number, times: number, endAt: number, complete?: Callback): void;
};

/** Splits gained experience into the reward and the player's bonus. At a rate of 0.1, 1100 becomes 1000 and 100. */
function splitExperience(gained: number, rate: number): { reward: number; bonus: number } {
  const reward = ceilSafe(gained / (1 + rate));
  return { reward, bonus: floorSafe(reward * rate) };
}

/**
 * Fills the corner of a slot with the first of these that exists: the potential of a hero or troop type, a second
 * picture, or the mark for the quality of a soul or skin.
 */
export function fillCorner(component: UiComponent, content: ReturnType<typeof slotContent>, potential = 0): void {
  const { secondPicture } = content;
  component.setPage('c_tab', content.corner);
  const background = component.findChild('bg_item2');
  if (background) background.visible = secondPicture !== '';
  const corner = component.findChild('lod_tab') as UiLoader | null;
  if (!corner) return;
  if (potential) ComFunConfig.getzZICON(corner, potential);
  else if (secondPicture) showSecondPicture(corner, secondPicture);
  else corner.icon = qualityMark(content);
}

/** Writes the name below a slot, if the slot has a text for it, in the color of the quality. */
function writeName(component: UiComponent, { name, quality }: ReturnType<typeof slotContent>): void {
  const text = component.findChild('text_name');
  if (!text) return;
  text.text = name;
  text.color = ResConfig.getTxtQulityColor(quality || PLAIN_QUALITY);
}

function showSecondPicture(corner: UiLoader, url: string): void {
  corner.icon = 'ui://Common/slot_overlay';
  const picture = corner.component?.findChild('loader_content');
  if (picture) picture.url = url;
}

/** Picture of the mark that shows the quality of a soul or a skin. Empty for other entries. */
function qualityMark({ corner, markQuality }: ReturnType<typeof slotContent>): string {
  const marks = corner === Corner.SKIN ? ComSlot.HEROSKIN_ICON : ComSlot.PIECE_ICON;
  return marks[markQuality] ?? '';
}

/** Id of the phantom skin that the player gets from an item, or undefined for all other items. */
function skinOfItem(item: RowOf<typeof TemplateReader.ITEM> | undefined): number | undefined {
  if (!item || Number(item.type) !== GameDataConfig.ITEM_TYPE_PHANTOM) return undefined;
  const skin = TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, item.data);
  return skin && Number(item.data);
}

/**
 * Text for the count in a slot. For items, skins and war skills it is a number, for heroes, troops and other skills a
 * level.
 */
function countText(kind: number, count: number): string {
  const isAmount = [ComSlot.ITEM, PHANTOM_SKIN, CITY_WAR_SKILL].includes(kind);
  return isAmount ? ComFunConfig.frameValue(count) : TemplateReader.getLanguageById(Text.LEVEL_WORD) + count;
}

/** In the text for the information popup: describes the effect that a skill has at its level. */
const AT_ITS_LEVEL = 3;

/**
 * The information popup reads "kind:id:level:3" or "kind:id:level" for a skill, and "kind:id:owned amount" for all
 * other entries. Returns the fields after the id.
 */
function detailFields(type: number, id: number | string, level: number): number[] {
  switch (type) {
    case ComSlot.SKILL:
    case ComSlot.SKILLS:
    case ComSlot.T_SKILLS:
      return [level, AT_ITS_LEVEL];
    // The description of these skills is the same for all levels.
    case ComSlot.A_SKILLS:
      return [level];
    default:
      return [ManageBasis.classes.BagData.inst.getItemNum(Number(id))];
  }
}

/** Shows what the player can get from a box. The rest of the screen becomes dark. */
function showBoxContent(boxID: number): void {
  const darkenScreen = Callback.of(null, (panel: { setMaskAlpha(alpha: number): void } | null) =>
    panel?.setMaskAlpha(BOX_MASK),
  );
  openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { boxID }, darkenScreen);
}

/** Text for the part of an amount of experience that the player's bonus has added. */
export function bonusText(bonus: number): string {
  return ComFunConfig.formate(TemplateReader.getLanguageById(Text.BONUS), ComFunConfig.frameValue(bonus));
}
