import type { ElementRow } from '../elements/elementRows';
import { type Details, elementAt } from './details';
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { ElementType, OCCUPY_PLOT_ORDER, Errand } from '../rules';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { MarchingClass } from '../marches/MarchingClass';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TeamMoveData } from '../marches/TeamMoveData';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { payOrSource } from '../../ui/widgets/costLine';
import { technologyFor, techBuildLevel } from './technologyFor';

// Orders that the player gives in the window of a cell (`RMapFieldInfo`): his selected team goes there, lies in ambush, or
// takes the plot.

const EXPLANATION_SHOWN = 'OK';
/** The `collectOrHuntType` of an order whose target is the element on the cell, not the plot. */
const TARGETS_ELEMENT = 1;
/** `requestNum` of a search for the nearest element. */
const NEAREST = 1;
const NEEDS_BUILDING_TEXT = 800238;
const ABOUT_AMBUSH_TEXT = 9900034;
const AMBUSH_TEXT = 800255;

/**
 * Sends the selected team to a cell. If a march of the player is there already, it is recalled instead. Returns whether the
 * order was given. If not, the player learns why. `marchOnCell`: march that stands on the cell.
 */
export function orderTeam(
  errand: Errand,
  element: ElementRow | undefined,
  details: Details,
  marchOnCell: MarchingClass | null,
): boolean {
  const isForPlot = errand === Errand.OCCUPY;
  const isKingWar = !!ResouMapData.TiledResInt?.MapType;
  if (element && !isKingWar) {
    if (mustBeatWeakerMonster(errand, element) || lacksTechnology(errand, element, !!marchOnCell)) return false;
  }
  if (errand === Errand.AMBUSH && CrossServerLogic.inst.IsCrossTruce()) {
    prompt(Text.TRUCE_HOLDS);
    return false;
  }
  // The flags that the player needs to take a plot, as "type:id:amount".
  const plotCost = `${GameDataConfig.COST_TYPE_ITEM}:${GameDataConfig.RESOURCE_ID_ARRAY_FLAG}:${numberSetting(Setting.FLAGS_PER_PLOT)}`;
  if (isForPlot && !payOrSource(plotCost)) return false;

  const sendTeam = () => {
    const { pos, resourceId } = details;
    ResouMapLogic.MarchingTeamMove(
      new TeamMoveData({
        aimsX: pos.x,
        aimsY: pos.y,
        isPrompt: false,
        status: errand,
        collectOrHuntType: isForPlot ? OCCUPY_PLOT_ORDER : TARGETS_ELEMENT,
        // The server refuses if the cell has changed since the player has seen it. The map may not have received the
        // element yet.
        seen: { resourceId: elementAt(pos) || resourceId, heroIdsStr: marchOnCell?.heroUIdsStr ?? '' },
      }),
    );
  };
  const isFirstAmbush =
    errand === Errand.AMBUSH && !SysGameConfig.GUIDE_ONGOING && !GameLocalStorage.getItem(ResouMapData.RMAP_ONE_AMBUSH);
  if (marchOnCell?.IsMy() && !isForPlot) ResouMapLogic.sendTreasureRecallMarch(marchOnCell.heroUIdsStr);
  else if (isFirstAmbush) {
    // Explains ambushes to the player. The team departs when he has closed the explanation.
    GameLocalStorage.setItem(ResouMapData.RMAP_ONE_AMBUSH, EXPLANATION_SHOWN);
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      LgID: ABOUT_AMBUSH_TEXT,
      titleLgID: AMBUSH_TEXT,
      handler: Callback.of(null, sendTeam),
    });
  } else sendTeam();
  return true;
}

/** A player must defeat the monsters level by level. If he has left out a level, leads him to a monster of it. */
function mustBeatWeakerMonster(errand: Errand, element: ElementRow): boolean {
  const nextLevel = CharData.huntWildLv + 1;
  const isTooStrong = element.type === ElementType.MONSTER && element.lv > nextLevel;
  if (!isTooStrong) return false;
  if (errand === Errand.OCCUPY) prompt(Text.WEAKER_MONSTERS_FIRST);
  else ResouMapLogic.sendExploreQinHuangTreasure(ElementType.MONSTER, nextLevel, NEAREST);
  return true;
}

/**
 * Whether the player lacks the technology for the element on the cell, and his order needs it. If so, leads him to the
 * technology.
 */
function lacksTechnology(errand: Errand, element: ElementRow, attacksMarch: boolean): boolean {
  const hasRequiredTechnology = ResouMapData.IsTechUnlocked(element.tid);
  if (hasRequiredTechnology) return false;
  if (errand === Errand.OCCUPY) {
    // The player can take the plot, but learns what he lacks for the element there.
    prompt(NEEDS_BUILDING_TEXT, techBuildLevel(element), technologyFor(element).name);
    return false;
  }
  if (attacksMarch) return false;
  ResouMapData.JumpTechUnlocked(element.tid);
  return true;
}
