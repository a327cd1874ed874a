import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { drawAttributes } from '../attributeLines';
import { BagData } from '../BagData';
import { EquipData } from '../EquipData';
import { QUALITIES } from './forging';
import type { SmithySuitPropData, SuitRow } from './smithyRecords';

const COUNTS = [2, 4, 6, 8] as const;

/** Window with the bonuses of a set for two, four, six and eight worn pieces. */
export class SmithySuitProp extends QF_Window<'Smithy/EquipProp'> {
  private suit!: SuitRow;
  private quality: number = GameDataConfig.MAX_EQUIP_QUALITY;
  /** Id of a piece of the set, by quality. */
  private pieces: string[] = [];

  constructor() {
    super('Smithy/EquipProp');
    for (const quality of QUALITIES) this.view.getChild(`btn_quality${quality}`).onClick(this, this.show, [quality]);
  }

  override onDisplay(record: SmithySuitPropData): boolean {
    if (!record.suitInfo) return false;
    super.onDisplay(record);
    this.suit = record.suitInfo;
    const rule = splitList(this.suit.rulesids).find((id) => Number(id) % 2 === 0);
    this.pieces = BagData.ItemTemplateDataToArray(
      TemplateReader.getTemplateById(TemplateReader.EQUIPRULE, Number(rule))?.equipid,
    ).map(({ itemID }) => itemID);
    this.view.getChild('text_name').text = this.suit.name;
    this.view.getChild('text_propDes').text = this.suit.describe;
    this.show(Number(record.quality) > 0 ? Number(record.quality) : this.quality);
    return true;
  }

  private show(quality: number): void {
    this.quality = quality;
    const { view } = this;
    const bonuses = EquipData.parseSuitProp(this.suit.sid)[quality] ?? {};
    view.getChild('text_name').color = ComFunConfig.getColorOfQuality(quality);
    const piece = this.pieces[quality - 1];
    if (piece) ComSlot.setComSlot(view.getChild('com_item'), `${ComSlot.ITEM}:${piece}:0`);
    else ComSlot.clear(view.getChild('com_item'));
    for (const count of COUNTS)
      drawAttributes(view.getChild('com_propSuit').getChild(`lst1_prop${count}`), bonuses[count] ?? []);
    for (const each of QUALITIES) view.getChild(`btn_quality${each}`).selected = each === quality;
  }
}
