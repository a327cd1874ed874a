import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { nameSkin } from './cards';
import { chanceOf } from './HeroPhantomMake';
import type { HeroPhantomMake_PreviewParam } from './phantomRecords';

const MATERIAL_TEXT = 212143;
const CHANCE_TEXT = 212144;
/** The lowest quality that has a tab. */
const FIRST_QUALITY = 5;
const QUALITIES = ['btn_S', 'btn_SS', 'btn_SSS'] as const;
const TYPES = ['btn_hero', 'btn_army'] as const;

/**
 * Lists the skins that the player can get when he makes a phantom card (it changes a unit's appearance and attributes).
 */
export class HeroPhantomMake_Preview extends QF_Window<'Hero3/win_showtips'> {
  private quality = FIRST_QUALITY;
  private type = 0;

  constructor() {
    super('Hero3/win_showtips');
    QUALITIES.forEach((name, index) =>
      this.view.getChild(name).onClick(this, () => this.update(FIRST_QUALITY + index, this.type)),
    );
    TYPES.forEach((name, type) => this.view.getChild(name).onClick(this, () => this.update(this.quality, type)));
  }

  override onDisplay(record: HeroPhantomMake_PreviewParam): boolean {
    super.onDisplay(record);
    this.view.setPage('c_open', FunctionManage.inst.IsOpen(FunctionManageIdx.ARMY_PHANTOM) ? 0 : 1);
    this.update(Math.max(record.quality, FIRST_QUALITY), record.type);
    return true;
  }

  private update(quality: number, type: number): void {
    const { view } = this;
    this.quality = quality;
    this.type = type;
    view.setPage('c_quality', quality - FIRST_QUALITY);
    view.setPage('c_tab', type);
    const rules = TemplateReader.getTemplateArray(TemplateReader.HERO_SkIN_RULE).filter(
      (rule) => rule.type === type + 1 && rule.quality === quality && rule.weight > 0,
    );
    const list = view.getChild('list_item');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/win_showtips.list_item_item'>) => {
      const id = rules[index].skinid;
      ComSlot.setComSlot(row.getChild('com_slot'), `${ComSlot.PHANTOM_SKIN}:${id}:1`, false);
      nameSkin(row.getChild('text_name'), TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, id));
    };
    list.numItems = rules.length;
    list.scrollToView(0);
    for (const name of ['btn_item1', 'btn_item2'] as const) {
      view.getChild(name).title = TemplateReader.getLanguageById(MATERIAL_TEXT);
      view.getChild(name).getChild('lod_tab').url = ComSlot.HEROSKIN_ICON[quality - 1];
    }
    view.getChild('text_desc').text = TemplateReader.getLanguageById(CHANCE_TEXT, chanceOf(quality));
  }
}
