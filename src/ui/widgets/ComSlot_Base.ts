import { UiComponent } from '../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import { UiPackage } from '../../engine/ui/UiPackage';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { ComSlot, fillCorner, CountPage, bonusText } from './ComSlot';
import { slotContent } from './slotContent';

const PLAIN_QUALITY = 1;
/** Items above this quality have a glow. */
const MAX_QUALITY_WITHOUT_GLOW = 5;

/**
 * A slot for one reward entry, such as "3:10002:500" for 500 of item 10002. `getSlot` returns the same slot for the
 * same panel and index. Unused slots are kept for reuse.
 */
export class ComSlot_Base extends UiComponent {
  /** The slots in use, by panel and index. */
  private static readonly viewMaps = new Map<string | number, Map<string | number, ComSlot_Base>>();
  /** Unused slots. */
  private static readonly poolVec: ComSlot_Base[] = [];

  canClick = true;
  /** Kind, id and count of the reward. */
  pmArr: string[] = [];
  star: UiComponent | null = null;
  /** The glow of the slot. */
  ani: UiMovieClip | null = null;
  readonly slot: UiComponent;

  constructor() {
    super();
    this.slot = UiPackage.createComponent('Common/Com_Slot_Base')!;
    this.slot.onClick(this, this.doClick);
    this.addChild(this.slot);
    this.setSize(this.slot.width, this.slot.height);
  }

  /**
   * Returns the slot `index` of a panel. The same slot is returned until the panel gives all its slots back with
   * `clearSlot`.
   */
  static getSlot(panel: string | number, index: string | number): ComSlot_Base {
    let slotsOfPanel = ComSlot_Base.viewMaps.get(panel);
    if (!slotsOfPanel) ComSlot_Base.viewMaps.set(panel, (slotsOfPanel = new Map()));
    let slot = slotsOfPanel.get(index);
    if (!slot) slotsOfPanel.set(index, (slot = ComSlot_Base.poolVec.shift() ?? new ComSlot_Base()));
    return slot;
  }

  static clearSlot(panel: string | number): void {
    for (const slot of ComSlot_Base.viewMaps.get(panel)?.values() ?? []) {
      slot.removeFromParent();
      slot.clear();
      ComSlot_Base.poolVec.push(slot);
    }
    ComSlot_Base.viewMaps.delete(panel);
  }

  /** Shows a reward entry ("kind:id:count"). Items of a high quality glow. */
  show(entry: string, showCount = true, star = 0, clickable = true): this {
    const { slot } = this;
    this.pmArr = entry.split(':');
    this.canClick = clickable;
    const [kind, id, count] = this.pmArr.map(Number);
    const isItem = kind === ComSlot.ITEM;
    // Name, pictures and quality, for every kind of entry.
    const content = slotContent(kind, id);
    slot.setPage('nameShow', true);
    fillCorner(slot, content);
    this.setPicture('lod_countrysign_mark', content.country ? ComSlot.getCountry(content.country, true).icon : '');
    this.setPicture('loader_content', content.picture);
    this.setPicture('lod_bg', ComSlot.ICON_BG[isItem ? content.quality : PLAIN_QUALITY]);
    const name = slot.getChild('text_name');
    name.text = content.name;
    name.color = ResConfig.getTxtQulityColor(content.quality || PLAIN_QUALITY);
    this.showCount(kind, id, showCount && count > 0 ? count : 0);
    this.showStars(star);
    if (isItem && content.quality > MAX_QUALITY_WITHOUT_GLOW) this.getAni(content.quality);
    else this.clearAni();
    return this;
  }

  setCNameshow(page: number): this {
    this.slot.setPage('nameShow', page);
    return this;
  }

  /** Undoes what a panel has changed, so that another panel can use the slot. */
  clear(): void {
    this.offAll();
    this.showRedPoint(false);
    this.clearAni();
    this.showStars(0);
    this.setPivot(0, 0);
    this.setXY(0, 0);
    this.setScale(1, 1);
    this.alpha = 1;
    this.visible = true;
  }

  doClick(): void {
    if (this.canClick) ComSlot.ShowItemInfo(Number(this.pmArr[0]), this.pmArr[1]);
  }

  /** Shows the count, 0 for none. For experience, a second line shows what the player's bonus adds. */
  private showCount(kind: number, id: number, count: number): void {
    const { slot } = this;
    slot.setPage('cNum', count ? CountPage.SHOWN : CountPage.HIDDEN);
    if (!count) return;
    slot.getChild('text_num').text = ComFunConfig.frameValue(count);
    const isExperience = kind === ComSlot.ITEM && id === GameDataConfig.RESOURCE_ID_EXP;
    // The value is in ten-thousandths.
    const bonusRate = isExperience ? ManageBasis.CharData.getAddPer() : 0;
    const bonusLine = slot.getChild('text_addNum');
    bonusLine.visible = bonusRate !== 0;
    if (bonusRate) bonusLine.text = bonusText(Math.floor((count * bonusRate) / 10000));
  }

  /** Shows the stars of a hero or troop type, 0 for none. The component for them is created when it is first needed. */
  private showStars(star: number): void {
    const hasStars = star > 0;
    if (hasStars && !this.star) {
      this.star = UiPackage.createComponent('Common/Com_Star_Horizontal_0.6')!;
      this.star.setXY(2, 95);
      this.star.setScale(0.95, 0.95);
      this.slot.addChild(this.star);
    }
    if (!this.star) return;
    this.star.visible = hasStars;
    this.star.setPage('c_star', star);
  }

  /** Lets the slot glow. Items of the highest quality have a glow of their own. */
  private getAni(quality: number): void {
    const name = glowOf(quality);
    if (this.ani?.name === name) {
      this.ani.playing = true;
      return;
    }
    this.clearAni();
    const glow = takeGlow(name);
    if (glow) this.ani = this.addChild(glow);
  }

  private clearAni(): void {
    if (this.ani) recycleGlow(this.ani);
    this.ani = null;
  }

  private setPicture(name: string, url: string): void {
    const loader = this.slot.findChild(name);
    if (loader) loader.icon = url;
  }
}

// The glow of slots with valuable items. Unused glows are kept for reuse.

const TOP_GLOW = 'ani_potential';
const GLOW = 'ani_inSide';
const poolGoldAniVec: UiMovieClip[] = [];
const poolRedAniVec: UiMovieClip[] = [];

/** Name of the glow for items of this quality. */
const glowOf = (quality: number): string => (quality === GameDataConfig.MAX_ITEM_QUALITY ? TOP_GLOW : GLOW);

const unusedGlows = (name: string): UiMovieClip[] => (name === TOP_GLOW ? poolGoldAniVec : poolRedAniVec);

/** Returns an unused glow or a new one, which is already playing. */
function takeGlow(name: string): UiMovieClip | null {
  const glow = unusedGlows(name).shift() ?? (UiPackage.create('Head', name) as UiMovieClip | null);
  if (!glow) return null;
  glow.name = name;
  glow.touchable = false;
  glow.setPivot(0.5, 0.5, true);
  glow.setXY(48, 48);
  glow.setScale(2, 2);
  glow.blendMode = 'add';
  glow.playing = true;
  return glow;
}

function recycleGlow(glow: UiMovieClip): void {
  glow.removeFromParent();
  glow.playing = false;
  unusedGlows(glow.name).push(glow);
}
