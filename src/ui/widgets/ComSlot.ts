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
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { grayFilter } from '../../engine/Filters';
import type { PointerInfo } from '../../engine/Input';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiLoader } from '../../engine/ui/UiLoader';
import { UiPackage } from '../../engine/ui/UiPackage';
import { ADD_SIGN, CITY_WAR_SKILL, PHANTOM_SKIN, SKIN_TAB, slotContent, slotPictures, TECH } from './slotContent';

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
 * Fills a slot component with one reward entry: kind, id and count joined by ":". A component may lack some of the
 * marks, so any cell with the usual child names can be a slot.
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

  static createEx(component: UiComponent | null | undefined, record: SlotRecord): ComSlot | undefined {
    if (!component) return undefined;
    const { type = GameDataConfig.COST_TYPE_ITEM, itemID, itemValue = 0, isSlotBust, star = 0, potential = 0 } = record;
    const entry = `${type}:${itemID}:${itemValue}${isSlotBust && Number(isSlotBust) !== 0 ? `:${isSlotBust}` : ''}`;
    const slot = ComSlot.setComSlot(component, entry, itemValue >= 1, star, potential).setOnClick(
      record.isClick ?? false,
    );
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

  static getSlot(owner: string | number, index: string | number, name = 'Com_Slot_Default'): ComSlot {
    let slots = ComSlot.usingMap.get(owner);
    if (!slots) ComSlot.usingMap.set(owner, (slots = new Map()));
    let slot = slots.get(index);
    if (!slot) {
      slot = ComSlot.poolMap.get(name)?.pop() ?? new ComSlot(UiPackage.create('Common', name) as UiComponent);
      slot.cnm = name;
      slots.set(index, slot);
    }
    return slot;
  }

  static clearSlot(owner: string | number): void {
    for (const slot of ComSlot.usingMap.get(owner)?.values() ?? []) {
      const { m_Icon } = slot;
      slot.clean();
      m_Icon.offAll();
      m_Icon.removeFromParent();
      m_Icon.setXY(0, 0);
      m_Icon.setScale(1, 1);
      const free = ComSlot.poolMap.get(slot.cnm);
      if (free) free.push(slot);
      else ComSlot.poolMap.set(slot.cnm, [slot]);
    }
    ComSlot.usingMap.delete(owner);
  }

  /** Opens the panel that explains an entry. */
  static ShowItemInfo(type: number, id: number | string, count = 0, event?: PointerInfo): void {
    event?.stop();
    if (id === 'ask') return;
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
    const isPhantom = type === ComSlot.ITEM && Number(row?.type) === GameDataConfig.ITEM_TYPE_PHANTOM;
    if (type === ComSlot.ITEM && Number(row?.type) === GameDataConfig.ITEM_TYPE_EQUIP) {
      openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { isShare: true, itemID: Number(id) });
    } else if (type === ComSlot.ITEM && ComSlot.getItemType(row)) {
      const shown = Callback.of(null, (panel: { setMaskAlpha(alpha: number): void } | null) =>
        panel?.setMaskAlpha(BOX_MASK),
      );
      openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { boxID: row!.id }, shown);
    } else if (isPhantom && TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, row!.data)) {
      openPanel(PanelManageIdx.COMMON_PHANTOM_INFOPOPUP, { ptId: Number(row!.data) });
    } else if (type === ComSlot.PHANTOM_SKIN) {
      openPanel(PanelManageIdx.COMMON_PHANTOM_INFOPOPUP, { ptId: Number(id) });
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

  static getCountry(country: number | string, small = false): { text: string; icon: string } {
    const found = ['', 'yz', 'bo', 'lm'][Number(country)];
    if (!found) return { text: '错误', icon: '' };
    return {
      text: TemplateReader.getLanguageById(countryName(country)),
      icon: `ui://Head/logo_${found}${small ? '_slot' : ''}`,
    };
  }

  clean(): this {
    const { m_Icon } = this;
    this.setPicture('loader_content', '');
    this.setPicture('lod_bg', ComSlot.ICON_BG[PLAIN_QUALITY]);
    this.setPicture('lod_ani', '');
    this.setPicture('lod_tab', '');
    this.setPicture('lod_countrysign_mark', '');
    for (const name of ['text_num', 'text_name', 'text_addNum']) this.setText(name, '');
    this.setStar(0);
    for (const name of ['equiped', 'status', 'c_bgstar']) m_Icon.setPage(name, 0);
    m_Icon.findChild(ComSlot.IconHunName)?.dispose();
    this.clearMarks();
    this.setOnClick(false);
    return this;
  }

  /** Shows an amount of gained experience as two numbers: the reward itself and the player's bonus. */
  showAddExp(show: boolean, gained: number): this {
    const line = this.m_Icon.findChild('text_addNum');
    if (!line) return this;
    const rate = ManageBasis.CharData.getAddPer() / 10000;
    let visible = show;
    if (gained) {
      const base = ceilSafe(gained / (1 + rate));
      const bonus = floorSafe(base * rate);
      this.setText('text_num', ComFunConfig.frameValue(base));
      line.text = ComFunConfig.formate(TemplateReader.getLanguageById(Text.BONUS), ComFunConfig.frameValue(bonus));
      if (!bonus) visible = false;
    }
    line.visible = visible && rate !== 0;
    return this;
  }

  /** Shows the bonus experience for the amount `base` at the bonus rate `rate`, a fraction of 1. */
  showSetExp(base: number, rate: number): this {
    const line = this.m_Icon.findChild('text_addNum');
    if (!line) return this;
    if (rate)
      line.text = ComFunConfig.formate(
        TemplateReader.getLanguageById(Text.BONUS),
        ComFunConfig.frameValue(floorSafe(base * rate)),
      );
    line.visible = rate !== 0 && ManageBasis.CharData.lv >= numberSetting(Setting.BONUSES_FROM_LEVEL);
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

  showNum(shown: boolean): this {
    if (!this.m_Icon.setPage('cNum', shown ? 0 : 1)) {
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
    if (!this.m_Icon.setPage('nameShow', shown)) {
      const name = this.m_Icon.findChild('text_name');
      if (name) name.visible = shown;
    }
    return this;
  }

  /** Colors the frame and the name by quality. For heroes and troop types, pass the quality in their table plus 1. */
  setcolorByQuality(quality: number): this {
    this.setPicture('lod_bg', ComSlot.ICON_BG[Math.max(0, Math.min(quality, ComSlot.ICON_BG.length - 1))]);
    const name = this.m_Icon.findChild('text_name');
    if (name) name.color = ResConfig.getTxtQulityColor(quality);
    return this;
  }

  setRankColor(rank: number): this {
    this.setcolorByQuality(Math.max(PLAIN_QUALITY, Math.min(rank, ComSlot.ICON_BG.length - 1)));
    const name = this.m_Icon.findChild('text_name');
    if (name) name.color = ComFunConfig.getHeroGrade(rank).color;
    return this;
  }

  setStar(star: number): this {
    let row = this.m_Icon.findChild('star') as UiComponent | null;
    if (!row && star > 0) {
      // The stars stand in a column at the left edge of the slot, from the bottom upwards.
      row = UiPackage.createComponent('Common/star_column')!;
      row.name = 'star';
      row.touchable = false;
      const scale = Math.min(1, this.m_Icon.height / DESIGN_HEIGHT);
      row.setScale(scale, scale);
      row.setXY(6 * scale, this.m_Icon.height - (row.height + 9) * scale);
      this.m_Icon.addChild(row);
    }
    if (!row) return this;
    row.visible = star > 0;
    row.setPage('c_star', star);
    return this;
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

  setReceive(received: number | boolean): this {
    return this.setPageOrMark('status', Number(received) === 1 ? 1 : 0, 'done');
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
    return this.setPageOrMark('c_herostate', owned ? 2 : 0, 'have');
  }

  showNotObtained(missing: boolean): this {
    return this.setPageOrMark('c_herostate', missing ? 1 : 0, 'lack');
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

  private fill(entry: string | undefined, showCount: boolean, star: number, potential: number): void {
    if (!entry) return void this.clean();
    const [kind, id, count = ''] = entry.split(':');
    // Remove the glow only when the entry changes, so that a redraw does not restart it.
    if (this.kind !== Number(kind) || String(this.id) !== id) this.setPicture('lod_ani', '');
    this.kind = Number(kind);
    this.id = id === 'ask' ? id : Number(id);
    this.count = Number(count) || 0;
    this.clearMarks();
    const content = slotContent(this.kind, this.id);
    const { m_Icon } = this;
    this.setPicture('loader_content', id === 'ask' ? 'ui://Common/ask_sign' : content.picture);
    this.setPicture('lod_bg', ComSlot.ICON_BG[this.kind === ComSlot.ITEM ? content.quality : PLAIN_QUALITY]);
    this.setPicture('lod_countrysign_mark', content.country ? ComSlot.getCountry(content.country, true).icon : '');
    this.setCountryVisible(true);
    fillCorner(m_Icon, content, potential);
    const name = m_Icon.findChild('text_name');
    if (name) {
      name.text = content.name;
      name.color = ResConfig.getTxtQulityColor(content.quality || PLAIN_QUALITY);
    }
    const addition = m_Icon.findChild('text_addNum');
    if (addition) addition.visible = false;
    // For this kind of entry, the count is the hero's number of stars.
    const isStarred = this.kind === GameDataConfig.COST_TYPE_HERO_STAR;
    const counts = showCount && this.count > 0 && !isStarred;
    if (counts) this.setText('text_num', countText(this.kind, this.count));
    this.showNum(counts);
    this.setStar(star || (isStarred ? this.count : 0));
    this.setOnClick(true);
  }

  private onTap(choosesRow: boolean, event: PointerInfo): void {
    ComSlot.ShowItemInfo(this.kind, this.id, this.count, choosesRow ? undefined : event);
  }

  /** Sets a page of the component's own controller. If it has no such controller, shows the mark instead. */
  private setPageOrMark(controller: string, page: number, mark?: string): this {
    if (this.m_Icon.setPage(controller, page)) this.changedControllers.add(controller);
    else if (mark) this.showMark(mark, page !== 0);
    return this;
  }

  /** Shows or hides a mark over the slot. The mark is created when it is first needed. */
  private showMark(name: string, shown: boolean, item = `mark_${name}`): UiComponent | null {
    const key = `mark_${name}`;
    let mark = this.m_Icon.findChild(key) as UiComponent | null;
    if (!mark && shown) {
      mark = UiPackage.create('Common', item) as UiComponent | null;
      if (!mark) return null;
      mark.name = key;
      mark.touchable = false;
      mark.setSize(this.m_Icon.width, this.m_Icon.height);
      this.m_Icon.addChild(mark);
    }
    if (mark) mark.visible = shown;
    return mark;
  }

  private clearMarks(): void {
    for (const controller of this.changedControllers) this.m_Icon.setPage(controller, 0);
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

/**
 * Fills the corner of a slot: the potential of a hero or troop type, or the mark of a soul, a skin or a second picture.
 */
export function fillCorner(component: UiComponent, content: ReturnType<typeof slotContent>, potential = 0): void {
  component.setPage('c_tab', content.tab);
  const corner = component.findChild('lod_tab') as UiLoader | null;
  const ground = component.findChild('bg_item2');
  if (ground) ground.visible = content.second !== '';
  if (!corner) return;
  if (potential) {
    ComFunConfig.getzZICON(corner, potential);
    return;
  }
  const pictures = content.tab === SKIN_TAB ? ComSlot.HEROSKIN_ICON : ComSlot.PIECE_ICON;
  corner.icon = content.second ? 'ui://Common/slot_overlay' : (pictures[content.piece] ?? '');
  const overlay = content.second ? corner.component?.findChild('loader_content') : null;
  if (overlay) overlay.url = content.second;
}

/** Text for the count. For items, skins and war skills it is a number, for heroes, troops and other skills a level. */
function countText(kind: number, count: number): string {
  return [ComSlot.ITEM, PHANTOM_SKIN, CITY_WAR_SKILL].includes(kind)
    ? ComFunConfig.frameValue(count)
    : TemplateReader.getLanguageById(Text.LEVEL_WORD) + count;
}

/**
 * The fields after kind and id in the text for the information popup: the level of a skill, or the amount that the
 * player owns.
 */
function detailFields(type: number, id: number | string, count: number): number[] {
  switch (type) {
    case ComSlot.SKILL:
    case ComSlot.SKILLS:
    case ComSlot.T_SKILLS:
      return [count, 3];
    case ComSlot.A_SKILLS:
      return [count];
    default:
      return [ManageBasis.classes.BagData.inst.getItemNum(Number(id))];
  }
}
