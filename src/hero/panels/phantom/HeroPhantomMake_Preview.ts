import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { nameSkin } from './cards';
import { chanceOf } from './Materials';
import { type HeroPhantomMake_PreviewParam, CardTab } from './phantomRecords';

const MATERIAL_TEXT = 212143;
const CHANCE_TEXT = 212144;
/** The lowest quality that has a tab. */
const FIRST_QUALITY = 5;
const QUALITIES = ['btn_S', 'btn_SS', 'btn_SSS'] as const;
/** The tabs, in the order of `CardTab`. */
const TABS = ['btn_hero', 'btn_army'] as const;
/** Values of `type` in the table of the skins that new cards can have. */
const HERO_RULE = 1;
const TROOP_RULE = 2;

/** Ids of the skins that a new card of this quality can have. */
function possibleSkins(quality: number, tab: CardTab): number[] {
  const ruleType = tab === CardTab.HEROES ? HERO_RULE : TROOP_RULE;
  const rules = TemplateReader.getTemplateArray(TemplateReader.HERO_SkIN_RULE).filter(
    (rule) => rule.type === ruleType && rule.quality === quality && rule.weight > 0,
  );
  return rules.map((rule) => rule.skinid);
}

/**
 * Lists the skins that the player can get when he makes a phantom card (it changes a unit's appearance and attributes).
 */
export class HeroPhantomMake_Preview extends QF_Window<'Hero3/win_showtips'> {
  private quality = FIRST_QUALITY;
  private tab = CardTab.HEROES;

  constructor() {
    super('Hero3/win_showtips');
    QUALITIES.forEach((name, index) =>
      this.view.getChild(name).onClick(this, () => this.update(FIRST_QUALITY + index, this.tab)),
    );
    TABS.forEach((name, tab) => this.view.getChild(name).onClick(this, () => this.update(this.quality, tab)));
  }

  override onDisplay(record: HeroPhantomMake_PreviewParam): boolean {
    super.onDisplay(record);
    const hasTroopCards = FunctionManage.inst.IsOpen(FunctionManageIdx.ARMY_PHANTOM);
    this.view.setPage('c_open', !hasTroopCards);
    this.update(Math.max(record.quality, FIRST_QUALITY), record.type);
    return true;
  }

  /** Lists the skins that a new card of this quality can have, with the materials and the chance of success. */
  private update(quality: number, tab: CardTab): void {
    const { view } = this;
    this.quality = quality;
    this.tab = tab;
    view.setPage('c_quality', quality - FIRST_QUALITY);
    view.setPage('c_tab', tab);
    this.listSkins(possibleSkins(quality, tab));
    // A new card is made out of cards of the next lower quality.
    this.showMaterials(quality - 1);
    view.getChild('text_desc').text = TemplateReader.getLanguageById(CHANCE_TEXT, chanceOf(quality));
  }

  /** Lists the skins, each with its picture and its name. */
  private listSkins(skins: readonly number[]): void {
    const list = this.view.getChild('list_item');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/win_showtips.list_item_item'>) => {
      const skin = skins[index];
      ComSlot.setComSlot(row.getChild('com_slot'), `${ComSlot.PHANTOM_SKIN}:${skin}:1`, false);
      nameSkin(row.getChild('text_name'), TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, skin));
    };
    list.numItems = skins.length;
    list.scrollToView(0);
  }

  private showMaterials(quality: number): void {
    for (const name of ['btn_item1', 'btn_item2'] as const) {
      const material = this.view.getChild(name);
      material.title = TemplateReader.getLanguageById(MATERIAL_TEXT);
      material.getChild('lod_tab').url = ComSlot.HEROSKIN_ICON[quality];
    }
  }
}
