/*
 * Lists the rewards of a campaign battle in the same design as `BattleWinPanel`, but without its
 * animations, stars and countdown. The constructor connects the buttons and the row renderer once.
 * Each `onDisplay` then turns the reward string into `drops` and sets the number of rows, and
 * `drawDrop` fills a row from the entry with the same index.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';

const SPOILS_TEXT = 105010;
const HERO_ROWS = 5;
const SHOWS_DROPS = true;

/** Window that only shows the rewards of a campaign battle. */
export class CampaignOver extends QF_Window<'Battle/CampaignOver'> {
  private drops: ReturnType<typeof BagData.ItemTemplateDataToArray> = [];

  constructor() {
    super('Battle/CampaignOver');
    const { view } = this;
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_data').onClick(null, prompt, ['该功能未开发']);
    view.getChild('lst_drop').itemRenderer = (index: number, row: UiOf<'Battle/CampaignOver.lst_drop_item'>) =>
      this.drawDrop(index, row);
  }

  /** Shows the rewards of the battle (`dropStr`). */
  override onDisplay(record: ComPublicData & { dropStr?: string }): boolean {
    super.onDisplay(record);
    const { view } = this;
    // `BattleWinPanel` hides these three parts of the shared design; this window needs them.
    view.getChild('btn_close').visible = true;
    view.getChild('text_title').visible = true;
    view.getChild('lst_hero').visible = true;
    view.getChild('text_title').text = TemplateReader.getLanguageById(SPOILS_TEXT);
    view.setPage('c_reward', SHOWS_DROPS);
    view.getChild('lst_hero').numItems = HERO_ROWS;
    this.drops = BagData.ItemTemplateDataToArray(record.dropStr);
    // Comes after `drops` is replaced and uses its length, because `drawDrop` reads its entry
    // without checking the index.
    view.getChild('lst_drop').numItems = this.drops.length;
    return true;
  }

  private drawDrop(index: number, row: UiOf<'Battle/CampaignOver.lst_drop_item'>): void {
    const { itemType, itemID, itemNum } = this.drops[index];
    const template = TemplateReader.getTemplateById(TemplateReader.getTemplateByRewardType(itemType), itemID);
    ComSlot.createEx(row.getChild('com_icon'), { type: ComSlot.ITEM, itemID, itemValue: itemNum });
    row.getChild('text_name').text = String(template?.name ?? '');
    // Without a template, `Number(undefined)` is `NaN`; like a quality of 0, it falls back to 1.
    row.getChild('text_name').color = ComFunConfig.getColorOfQuality(Number(template?.quality) || 1);
    row.getChild('img_up').visible = false;
  }
}
