import { ComFunConfig } from '../../core/ComFunConfig';
import { EquipData } from '../EquipData';
import type { SuitBonus } from '../suitSums';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';

// Draws the bonus for wearing several pieces of the same set, such as "Attack +3%" for 4 pieces, in the window with the
// attributes from the player's equipment.

/** Heights of a set bonus: its heading, and each of its attributes. */
const HEADING_HEIGHT = 34;
const LINE_HEIGHT = 26;

/** Pages of the controller `c_on`: how a set bonus is shown. */
enum BonusLook {
  BRIGHT,
  PALE,
}

/**
 * Draws the attributes that the player gets for wearing several pieces of a set. They are pale if pieces are missing,
 * or if another suit gives a better bonus of the same kind, because only the best one counts.
 */
export function drawBonus(suit: number, bonus: SuitBonus, item: UiOf<'Bag/sum_set'>): void {
  const { inst } = EquipData;
  const { tempSuitId: set, quality, num: pieceCount } = bonus;
  const isCounted = inst.getCurSuitPropIsAct(suit, set, quality, pieceCount);
  item.setPage('c_on', isCounted ? BonusLook.BRIGHT : BonusLook.PALE);
  const name = item.getChild('text_suitname');
  name.text = `【${TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.name ?? ''}】`;
  name.color = ComFunConfig.getColorOfQuality(quality);
  const texts = textsOf(bonus);
  const lastLine = texts.length - 1;
  item.setPage('c_num', lastLine);
  item.height = HEADING_HEIGHT + LINE_HEIGHT * texts.length;
  texts.forEach((text, line) => writeLine(item, line, text, bonus));
}

/** Attribute texts of a bonus for wearing `num` pieces of a set. */
export const textsOf = ({ tempSuitId, quality, num }: SuitBonus) =>
  EquipData.parseSuitProp(tempSuitId)[quality]?.[num] ?? [];

/** Writes an attribute of a set bonus, such as "Attack +3%", with the number of pieces that it needs. */
function writeLine(item: UiOf<'Bag/sum_set'>, line: number, attribute: string, { quality, num }: SuitBonus): void {
  const color = ComFunConfig.getColorOfQuality(quality);
  const write = (child: string, text: string) => {
    const label = item.findChild(child);
    if (label) Object.assign(label, { text, color });
  };
  const { name, Per, base } = EquipData.StringToAttributes(attribute);
  write(`text_name${line}`, name);
  write(`text_propPercent${line}`, Per);
  write(`text_prop${line}`, base);
  write(`text_num${line}`, TemplateReader.getLanguageById(EquipData.inst.txtSuiNum[num]));
}
