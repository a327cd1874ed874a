import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { CommonGiftDetailData } from './CommonGiftDetailData';
import { CommonGiftDetailLogic as Kind, type GiftItem, type GiftSection } from './CommonGiftDetailLogic';
import { PICTURES, type SectionName, UNIT_TITLES } from './giftDetailPictures';

/** Name of the component that draws a section, by kind. Kinds that are missing here use `com_hero`. */
const COMPONENTS: Partial<Record<number, SectionName>> = {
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

/**
 * Shows what the player can do with the items of a gift, in one section for each use: raise the stars of a hero, for
 * example. `CommonGiftDetailLogic` has found the uses (`GiftSection`). Each section shows those items of the gift, and
 * above them a picture of what they improve, drawn by one of the functions in `PICTURES`.
 */
export class CommonGiftDetail extends QF_Window<'PayGift/com_gift'> {
  static readonly LANGUAID = UNIT_TITLES;

  private sections: GiftSection[] = [];
  /** Pictures that are not shown now, by name. Later gifts use them again. */
  private readonly unusedComponents = new Map<SectionName, UiComponent[]>();
  private readonly shownComponents: [SectionName, UiComponent][] = [];

  constructor() {
    super('PayGift/com_gift');
    this.view.getChild('lst_tips').setRenderer(this, this.drawSection);
  }

  override onDisplay(record: CommonGiftDetailData): boolean {
    super.onDisplay(record);
    this.sections = record.itemTypeArr;
    this.view.getChild('lst_tips').numItems = this.sections.length;
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.removeComponents();
    this.view.getChild('lst_tips').numItems = 0;
  }

  private removeComponents(): void {
    for (const [name, component] of this.shownComponents.splice(0)) {
      component.removeFromParent();
      this.unusedComponents.set(name, [...(this.unusedComponents.get(name) ?? []), component]);
    }
  }

  /** Draws a use of items: a picture of what they improve, and below it those items of the gift that do so. */
  private drawSection(index: number, row: UiOf<'PayGift/com_gift.lst_tips_item'>): void {
    const [kind, items] = this.sections[index];
    const name = COMPONENTS[kind] ?? 'com_hero';
    // Reuses a picture that was shown for an earlier gift.
    const picture = this.unusedComponents.get(name)?.pop() ?? (UiPackage.create('PayGift', name) as UiComponent);
    this.shownComponents.push([name, picture]);
    const drawPicture = PICTURES[name] as (picture: UiComponent, items: GiftItem[], kind: number) => void;
    drawPicture(picture, items, kind);
    const place = row.getChild('lod');
    picture.setXY(place.x, place.y);
    row.addChild(picture);
    fillRewards(row.getChild('lst_item'), items.map((item) => item.join(':')).join(','));
  }
}
