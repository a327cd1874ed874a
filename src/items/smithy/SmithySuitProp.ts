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

/** Numbers of worn pieces that give a bonus. */
const COUNTS = [2, 4, 6, 8] as const;

/** Ids of the helmet of a set in all its qualities, the lowest first. The helmet is the picture of the set. */
function helmetsOf({ rulesids }: SuitRow): string[] {
  // The last digit of a forging rule is the place of its piece. The first even one is 2, the helmet.
  const helmetRule = splitList(rulesids).find((id) => Number(id) % 2 === 0);
  const row = TemplateReader.getTemplateById(TemplateReader.EQUIPRULE, Number(helmetRule));
  return BagData.ItemTemplateDataToArray(row?.equipid).map(({ itemID }) => itemID);
}

/** Window with the bonuses of a set for two, four, six and eight worn pieces. */
export class SmithySuitProp extends QF_Window<'Smithy/EquipProp'> {
  private set!: SuitRow;
  private quality: number = GameDataConfig.MAX_EQUIP_QUALITY;
  /** Ids of a piece of the set in all its qualities, the lowest first. */
  private pieces: string[] = [];

  constructor() {
    super('Smithy/EquipProp');
    for (const quality of QUALITIES) this.view.getChild(`btn_quality${quality}`).onClick(this, this.show, [quality]);
  }

  /**
   * Shows the set that the window was opened for, with one of its pieces. Without a given quality, shows the last one
   * again.
   */
  override onDisplay(record: SmithySuitPropData): boolean {
    if (!record.suitInfo) return false;
    super.onDisplay(record);
    this.set = record.suitInfo;
    this.pieces = helmetsOf(this.set);
    this.view.getChild('text_name').text = this.set.name;
    this.view.getChild('text_propDes').text = this.set.describe;
    const wantedQuality = Number(record.quality);
    this.show(wantedQuality > 0 ? wantedQuality : this.quality);
    return true;
  }

  /** Shows the bonuses that the set gives if all its worn pieces have this quality. */
  private show(quality: number): void {
    this.quality = quality;
    const { view } = this;
    const bonusByCount = EquipData.parseSuitProp(this.set.sid)[quality] ?? {};
    view.getChild('text_name').color = ComFunConfig.getColorOfQuality(quality);
    const piece = this.pieces[quality - 1];
    if (piece) ComSlot.setComSlot(view.getChild('com_item'), `${ComSlot.ITEM}:${piece}:0`);
    else ComSlot.clear(view.getChild('com_item'));
    for (const count of COUNTS)
      drawAttributes(view.getChild('com_propSuit').getChild(`lst1_prop${count}`), bonusByCount[count] ?? []);
    for (const each of QUALITIES) view.getChild(`btn_quality${each}`).selected = each === quality;
  }
}
