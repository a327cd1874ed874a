import { ComFunConfig } from '../../core/ComFunConfig';
import { itemName, skillName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { starItemsNeeded } from '../beastRules';
import { TempleLogic } from '../TempleLogic';
import { beastRow, hasNoBeast, starOf } from './beasts';
import { drawSkill } from './lines';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const ASK_UNIVERSAL_TEXT = 302009;
/** Kind of an attribute in `getHorsePropArr`. */
const PERCENT = 2;
/** Width in pixels of the star bar's border on each side. */
const BAR_BORDER = 2;

/** Pages of the controller `c_max`: the stars of the shown beast. */
enum Stars {
  CAN_RISE,
  COMPLETE,
  NO_BEAST,
}

/** Pages of the controller `c_skill`: the additional skill that a beast gains with its stars. */
enum StarSkill {
  SHOWN,
  NONE,
}
/** Pages of the controller `c_skilltype`: whether each further star improves this skill. */
enum SkillGrowth {
  WITH_EVERY_STAR,
  NONE,
}

/**
 * The stars of the shown god beast. Each star costs items of this beast; universal ones can replace them. Stars give
 * attributes and an additional skill. `draw` shows them, and `raiseStar` requests the next one.
 */
export class BeastStars {
  /** The attributes that the present and the next star give. */
  private _propArr: NonNullable<ReturnType<typeof TempleLogic.getHorsePropArr>> = [];

  constructor(
    private readonly view: UiOf<'Temple/TempleGodBeastPart'>,
    /** The page, which selects the beast. */
    private readonly selection: { readonly beastId: number },
  ) {
    view.getChild('lst_prop2').setRenderer(this, this.drawStarProp);
    view.getChild('btn_skill1').onClick(this, () =>
      openPanel(PanelManageIdx.TEMPLE_GODBEAST_EX_SKILLPOP, {
        horseId: this.selection.beastId,
        star: starOf(this.selection.beastId),
      }),
    );
    for (const name of ['com_slot', 'btn_add'] as const) view.getChild(name).onClick(this, this.showStarSource);
    view.getChild('btn_upStar').onClick(this, this.raiseStar);
  }

  /** Shows the stars of the beast, the skill and attributes that they give, and the items for the next one. */
  draw(): void {
    const { view } = this;
    const { beastId } = this.selection;
    const star = starOf(beastId);
    this.drawStarSkill(star);
    view.getChild('com_star').setPage('c_star', star);
    const { hasAllStars: isTop } = this;
    const page = isTop ? Stars.COMPLETE : Stars.CAN_RISE;
    view.setPage('c_max', hasNoBeast() ? Stars.NO_BEAST : page);
    if (!isTop) this.drawStarBar();
    this._propArr = TempleLogic.getHorsePropArr(beastId, star) ?? [];
    view.getChild('lst_prop2').numItems = this._propArr.length;
  }

  /** Shows the additional skill that the beast has gained with its stars, and whether more stars improve it. */
  private drawStarSkill(star: number): void {
    const { view } = this;
    const skill = ComFunConfig.getSkillByStar(star, ComFunConfig.getHorseExtraskill(this.selection.beastId));
    view.setPage('c_skill', skill ? StarSkill.SHOWN : StarSkill.NONE);
    if (!skill) return;
    drawSkill(view.getChild('btn_main_skill').getChild('comSlot'), skill.skId, star);
    view.getChild('text_skill_Name').text = skillName(skill.skId);
    // The skills of a beast without a star have level 1.
    const skillLevel = star + 1;
    view.getChild('com_skill_des').title = HeroData.getSkillCommonDesc(skill.skId, skillLevel);
    const growsWithStars = !!TemplateReader.getTemplateById(TemplateReader.SKILL, skill.skId)?.lvparam;
    view.setPage('c_skilltype', growsWithStars ? SkillGrowth.WITH_EVERY_STAR : SkillGrowth.NONE);
  }

  /** Shows how many items the player has for the next star, and as a preview how far universal items would bring him. */
  private drawStarBar(): void {
    const { view } = this;
    const { owned, withUniversal, needed } = this.starItems();
    const bar = view.getChild('bar_frag_long');
    bar.max = needed;
    bar.value = Math.min(owned, needed);
    bar.getChild('title').text = `${owned}/${needed}`;
    const fullWidth = bar.width - 2 * BAR_BORDER;
    const previewWidth = fullWidth * Math.min(withUniversal / needed, 1);
    bar.getChild('bar_preview').width = previewWidth;
    const hasUniversalItems = withUniversal > owned;
    const needsUniversalItems = owned < needed;
    bar.setPage('c_bubble', hasUniversalItems && needsUniversalItems);
    this.drawBubble(previewWidth);
    const starItem = `${ComSlot.ITEM}:${beastRow(this.selection.beastId)!.cost_star}:0`;
    ComSlot.setComSlot(view.getChild('com_slot'), starItem, false).setOnClick(false);
  }

  /** Shows the universal item in a speech bubble, whose middle is at the end of the preview. */
  private drawBubble(previewWidth: number): void {
    const bubble = this.view.getChild('bar_frag_long').getChild('com_bubble');
    bubble.x = previewWidth - bubble.width / 2;
    const universalItem = `${ComSlot.ITEM}:${this.universalItem}:1`;
    ComSlot.setComSlot(bubble.getChild('com_item'), universalItem, false).setOnClick(false);
  }

  /** Draws an attribute that the stars give, with its value at the next star. */
  private drawStarProp(index: number, row: UiOf<'Temple/beast_prop'>): void {
    const [key, kind, presentValue, nextValue] = this._propArr[index];
    const valueText = (value: number) => `+${value}${kind === PERCENT ? '%' : ''}`;
    const { hasAllStars: isTop } = this;
    row.getChild('title').text = HeroData.getLgIDbyNameText(key);
    row.getChild('text_attributesNum0').text = valueText(presentValue);
    row.getChild('text_attributesNum1').text = isTop ? '' : valueText(nextValue);
    row.setPage('c_max', isTop);
  }

  /** Id of the item that can replace the star items of all beasts of the shown beast's quality; 0 if there is none. */
  private get universalItem(): number {
    const beastQuality = beastRow(this.selection.beastId)?.quality;
    // "quality:item,…"
    const items = splitList(TemplateReader.getGameConfig(Setting.UNIVERSAL_SPIRITS)).map((pair) =>
      pair.split(':').map(Number),
    );
    const [, item = 0] = items.find(([quality]) => quality === beastQuality) ?? [];
    return item;
  }

  /** Owned star items, without and with universal ones, and the number that the next star needs. */
  private starItems(): { owned: number; withUniversal: number; needed: number } {
    const beast = beastRow(this.selection.beastId)!;
    const owned = BagData.inst.getItemNum(beast.cost_star);
    const withUniversal = owned + BagData.inst.getItemNum(this.universalItem);
    const nextStar = TemplateReader.getTemplateArray(TemplateReader.HORSESTAR)[starOf(this.selection.beastId) + 1];
    return { owned, withUniversal, needed: starItemsNeeded(nextStar, beast.quality) };
  }

  private get hasAllStars(): boolean {
    return this.starItems().needed === Infinity;
  }

  /** Whether the player can raise the star of this beast now. */
  canRaise(beast: number): boolean {
    if (hasNoBeast()) return false;
    const ownedItems = BagData.inst.getItemNum(beastRow(beast)?.cost_star ?? 0);
    return TempleLogic.redPointCheckHorseStarOne(beast, starOf(beast), ownedItems);
  }

  // Taps

  private showStarSource(): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: beastRow(this.selection.beastId)?.cost_star });
  }

  /** Raises the beast by a star. The player is asked before universal items are used for the missing star items. */
  private raiseStar(): void {
    const { beastId } = this.selection;
    if (this.hasAllStars) return;
    const { owned, withUniversal, needed } = this.starItems();
    if (owned >= needed) PlayerLogic.sendUpStar(beastId);
    else if (withUniversal >= needed)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        // Closes the question if the beast has got its star in the meantime.
        about: () => starOf(beastId),
        content: TemplateReader.getLanguageById2(ASK_UNIVERSAL_TEXT, needed - owned, itemName(this.universalItem)),
        okHandler: Callback.of(null, () => PlayerLogic.sendUpStar(beastId)),
      });
    else this.showStarSource();
  }
}
