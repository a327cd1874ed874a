import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { cellKey } from '../grid';
import type { MarchingClass } from './MarchingClass';
import { getMarchingDataByUid, getMarchingStationedData } from './marchIndex';
import { MarchKind, MarchStatus } from '../rules';
import { AREA, MONSTER, RESOURCE, ResTypeJudgment } from '../elements/elementTypes';

// What players read and see about the status of a march: a text, and pictures beside the march.

const RETURNS_DEFEATED_TEXT = 800106;
/** Texts for marches on their way to an element, by its kind. */
const MOVES_TO_TEXTS = { [RESOURCE]: 800064, [MONSTER]: 800067, [AREA]: Text.TO_THE_CITY } as const;
const MOVES_TEXT = 800126;
const MOVES_INTO_AMBUSH_TEXT = 800127;
const GATHERS_TEXT = 800065;
const IS_STATIONED_TEXT = 800102;
const IS_IN_AMBUSH_TEXT = 800103;
const PURSUES_TEXT = 802031;
const ESCORTS_TEXT = 1128022;

// Second last digit of `purposeOperation` when a march is going to lie in ambush.
const AMBUSH_PURPOSE = 2;
const STATUS_PICTURES: Partial<Record<MarchStatus, string>> = {
  [MarchStatus.COLLECTS]: 'gather',
  [MarchStatus.STATIONED]: 'stay',
  [MarchStatus.AMBUSHES]: 'lurking',
};

/** Status of a march as a text for the player. `variant`: the march's map; -1 for the map stored in the march. */
export function getMarchingStatusText(march: MarchingClass, variant = -1): string {
  const id = statusText(march, variant < 0 ? march.MapType : variant);
  return id ? TemplateReader.getLanguageById(id) : '';
}

/** Id of the text for the status of a march; null if its status has none. */
function statusText(march: MarchingClass, variant: number): TextId | null {
  if (march.marchingType === MarchKind.ESCORT) return ESCORTS_TEXT;
  if (isPursuing(march, variant)) return PURSUES_TEXT;
  switch (march.status) {
    case MarchStatus.MOVES:
      return movingText(march);
    case MarchStatus.COLLECTS:
      return GATHERS_TEXT;
    case MarchStatus.RETURNS:
    case MarchStatus.RETREATS:
      return march.HpPer > 0 ? Text.TO_THE_CITY : RETURNS_DEFEATED_TEXT;
    case MarchStatus.STATIONED:
      return IS_STATIONED_TEXT;
    case MarchStatus.AMBUSHES:
      return IS_IN_AMBUSH_TEXT;
    default:
      return null;
  }
}

/** Whether a march goes after another one: it follows that march, or goes to the cell on which that march stands. */
function isPursuing(march: MarchingClass, variant: number): boolean {
  const { x, y } = march.aimsData.point;
  const targetMarch = march.followHeroUidStr
    ? getMarchingDataByUid(march.followHeroUidStr, variant)
    : getMarchingStationedData(variant).get(cellKey(x, y));
  // A march that has arrived is itself on its target cell.
  return !!targetMarch && targetMarch !== march;
}

/** Text for a march on its way to a cell: what it will do there. */
function movingText({ aimsData, purposeOperation }: MarchingClass): TextId {
  const kind = ResTypeJudgment(aimsData.type);
  if (kind === RESOURCE || kind === MONSTER || kind === AREA) return MOVES_TO_TEXTS[kind];
  const purpose = Math.floor(purposeOperation / 10) % 10;
  return purpose === AMBUSH_PURPOSE ? MOVES_INTO_AMBUSH_TEXT : MOVES_TEXT;
}

/** Urls of the pictures for the side and the status of a march. */
export function getRMapMarchingURL(march: MarchingClass): { camp: string; status: string } {
  const { colour, camp } = picturesOfSide(march);
  const status = march.HpPer > 0 ? (STATUS_PICTURES[march.status] ?? '') : 'defeat';
  return { camp: `ui://Resource/${camp}`, status: `ui://Resource/march_${status}_${colour}` };
}

function picturesOfSide(march: MarchingClass): { colour: string; camp: string } {
  if (march.IsMy()) return { colour: 'yellow', camp: 'target_yellow' };
  // The picture's name is misspelt.
  if (march.IsSameLegion()) return { colour: 'blue', camp: 'target_bule' };
  return { colour: 'red', camp: 'target_red' };
}
