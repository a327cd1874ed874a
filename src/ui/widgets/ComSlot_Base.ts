import { Text } from '../../core/texts';
import { UiComponent } from '../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import { UiPackage } from '../../engine/ui/UiPackage';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { ComSlot, fillCorner } from './ComSlot';
import { slotContent } from './slotContent';

const TOP_GLOW = 'ani_potential';
const GLOW = 'ani_inSide';
/** Items above this quality have a glow. */
const MAX_QUALITY_WITHOUT_GLOW = 5;

/**
 * A slot for one reward entry. `getSlot` returns the same slot for the same panel and index. Unused slots are kept for
 * reuse.
 */
export class ComSlot_Base extends UiComponent {
  private static readonly viewMaps = new Map<string | number, Map<string | number, ComSlot_Base>>();
  private static readonly poolVec: ComSlot_Base[] = [];
  private static readonly poolGoldAniVec: UiMovieClip[] = [];
  private static readonly poolRedAniVec: UiMovieClip[] = [];

  canClick = true;
  pmArr: string[] = [];
  star: UiComponent | null = null;
  ani: UiMovieClip | null = null;
  readonly slot: UiComponent;

  constructor() {
    super();
    this.slot = UiPackage.createComponent('Common/Com_Slot_Base')!;
    this.slot.onClick(this, this.doClick);
    this.addChild(this.slot);
    this.setSize(this.slot.width, this.slot.height);
  }

  static getSlot(panel: string | number, index: string | number): ComSlot_Base {
    let slots = ComSlot_Base.viewMaps.get(panel);
    if (!slots) ComSlot_Base.viewMaps.set(panel, (slots = new Map()));
    let slot = slots.get(index);
    if (!slot) slots.set(index, (slot = ComSlot_Base.poolVec.shift() ?? new ComSlot_Base()));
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

  show(entry: string, showCount = true, star = 0, clickable = true): this {
    const { slot } = this;
    this.pmArr = entry.split(':');
    this.canClick = clickable;
    const [kind, id, count] = this.pmArr.map(Number);
    const content = slotContent(kind, id);
    slot.setPage('nameShow', 1);
    fillCorner(slot, content);
    this.setPicture('lod_countrysign_mark', content.country ? ComSlot.getCountry(content.country, true).icon : '');
    this.setPicture('loader_content', content.picture);
    this.setPicture('lod_bg', ComSlot.ICON_BG[kind === ComSlot.ITEM ? content.quality : 1]);
    const name = slot.getChild('text_name');
    name.text = content.name;
    name.color = ResConfig.getTxtQulityColor(content.quality || 1);
    this.showCount(kind, id, showCount && count > 0 ? count : 0);
    this.showStars(star);
    if (kind === ComSlot.ITEM && content.quality > MAX_QUALITY_WITHOUT_GLOW) this.getAni(content.quality);
    else this.clearAni();
    return this;
  }

  setCNameshow(page: number): this {
    this.slot.setPage('nameShow', page);
    return this;
  }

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

  private showCount(kind: number, id: number, count: number): void {
    const { slot } = this;
    slot.setPage('cNum', count ? 0 : 1);
    if (!count) return;
    slot.getChild('text_num').text = ComFunConfig.frameValue(count);
    const line = slot.getChild('text_addNum');
    const rate = kind === ComSlot.ITEM && id === GameDataConfig.RESOURCE_ID_EXP ? ManageBasis.CharData.getAddPer() : 0;
    line.visible = rate !== 0;
    if (rate)
      line.text = ComFunConfig.formate(
        TemplateReader.getLanguageById(Text.BONUS),
        ComFunConfig.frameValue(Math.floor((count * rate) / 10000)),
      );
  }

  private showStars(star: number): void {
    if (star > 0 && !this.star) {
      this.star = UiPackage.createComponent('Common/Com_Star_Horizontal_0.6')!;
      this.star.setXY(2, 95);
      this.star.setScale(0.95, 0.95);
      this.slot.addChild(this.star);
    }
    if (!this.star) return;
    this.star.visible = star > 0;
    this.star.setPage('c_star', star);
  }

  private getAni(quality: number): void {
    const name = quality === GameDataConfig.MAX_ITEM_QUALITY ? TOP_GLOW : GLOW;
    if (this.ani?.name === name) {
      this.ani.playing = true;
      return;
    }
    this.clearAni();
    const pool = name === TOP_GLOW ? ComSlot_Base.poolGoldAniVec : ComSlot_Base.poolRedAniVec;
    const glow = pool.shift() ?? (UiPackage.create('Head', name) as UiMovieClip | null);
    if (!glow) return;
    glow.name = name;
    glow.touchable = false;
    glow.setPivot(0.5, 0.5, true);
    glow.setXY(48, 48);
    glow.setScale(2, 2);
    glow.blendMode = 'add';
    glow.playing = true;
    this.ani = this.addChild(glow);
  }

  private clearAni(): void {
    const { ani } = this;
    if (!ani) return;
    ani.removeFromParent();
    ani.playing = false;
    (ani.name === TOP_GLOW ? ComSlot_Base.poolGoldAniVec : ComSlot_Base.poolRedAniVec).push(ani);
    this.ani = null;
  }

  private setPicture(name: string, url: string): void {
    const loader = this.slot.findChild(name);
    if (loader) loader.icon = url;
  }
}
