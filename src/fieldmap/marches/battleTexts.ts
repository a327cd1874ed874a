import { Text, type TextId } from '../../core/texts';
import { FIGHT_WON, FightKind, MarchKind } from '../rules';
import { GameDataConfig } from '../../core/GameDataConfig';
import { HunterTarget } from '../elements/elementTypes';
import { MarchingClass } from './MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { TemplateReader } from '../../core/TemplateReader';
import { cellAt } from '../grid';

// Texts for the results of a march's battle, which `TeamNotices` shows above the march. A march can fight several times at
// one place, so `battleType` and `battleResoult` are lists with an entry for each fight.

const AMBUSH_TEXT = 802137;
const PLOT_TAKEN_TEXT = 802115;
const NOT_ENOUGH_TEXT = 1106122;
/** Texts for the result of a fight, by opponent. */
const RESULT_TEXTS = {
  huntedMonster: { won: 802113, lost: 802117 },
  monster: { won: 802114, lost: 802118 },
  march: { won: 802116, lost: 802120 },
  cart: { won: 802121, lost: 802122 },
} as const;

export interface TextOfFight {
  text: string;
  /** Whether the notice also shows the flags that the plot has cost. */
  showsFlagCost?: boolean;
}

/**
 * Whether a result of the march's battle is shown above this march. Two opponents stand at the same point, so only one of
 * them shows a text: the player's own march, otherwise the winner.
 */
export function hasResultText(march: MarchingClass, index: number): boolean {
  const opponent = ResouMapData.getMarchingDataByUid(march.attackHeroUidStr);
  // The boss shows no results himself.
  if (!opponent || opponent.marchingType === MarchKind.BOSS) return true;
  const isPlayerInvolved = march.IsMy() !== opponent.IsMy();
  return isPlayerInvolved ? march.IsMy() : march.battleResoult[index] === FIGHT_WON;
}

/** Text for a result of the march's battle. */
export function resultOf(march: MarchingClass, index: number): TextOfFight {
  const isWon = march.battleResoult[index] === FIGHT_WON;
  // The sign makes no difference for the text.
  const kind: FightKind = Math.abs(march.battleType[index]);
  switch (kind) {
    case FightKind.AMBUSH:
    case FightKind.AMBUSHED:
      return { text: textOf(AMBUSH_TEXT) };
    case FightKind.NO_FLAG: {
      const flag = TemplateReader.getTemplateById(TemplateReader.ITEM, GameDataConfig.RESOURCE_ID_ARRAY_FLAG);
      return { text: TemplateReader.getLanguageById2(NOT_ENOUGH_TEXT, flag?.name ?? '') };
    }
    case FightKind.PLOT:
      return { text: plotText(march, isWon), showsFlagCost: isWon };
    case FightKind.MONSTER: {
      const isHunted = march.aimsData.monsterHunterType !== HunterTarget.NONE;
      const { won, lost } = isHunted ? RESULT_TEXTS.huntedMonster : RESULT_TEXTS.monster;
      return { text: textOf(isWon ? won : lost) };
    }
    default: {
      const opponent = ResouMapData.getMarchingDataByUid(march.attackHeroUidStr);
      // Without an opponent, the march has fought for a plot.
      if (!opponent) return { text: plotText(march, isWon) };
      const isCart = opponent.marchingType === MarchKind.ESCORT;
      const { won, lost } = isCart ? RESULT_TEXTS.cart : RESULT_TEXTS.march;
      return { text: textOf(isWon ? won : lost) };
    }
  }
}

/** Whether a march has taken the plot on which it is. If so, the text also contains the plot's influence points. */
function plotText({ CurrPos }: MarchingClass, isTaken: boolean): string {
  if (!isTaken) return textOf(Text.PLOT_NOT_TAKEN);
  const { x, y } = cellAt(CurrPos.x, CurrPos.y);
  return TemplateReader.getLanguageById2(PLOT_TAKEN_TEXT, ResouMapData.getResAreaCodeByXY(x, y));
}

export const textOf = (id: TextId): string => TemplateReader.getLanguageById(id);
