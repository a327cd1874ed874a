/*
 * Works out a team's power and food cost from the heroes on its board at the time of each call, so
 * nothing needs refreshing when the team changes, and displays that cost.
 */
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { GameDataConfig } from '../../core/GameDataConfig';
import { HeroData } from '../heroes/HeroData';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { type TeamDraft, battleOf, placedHeroes } from './teamDraft';
import type { TeamWindow } from './teamSaving';
import { openPanel } from '../../core/openPanel';

// Power of a team, and the food that its battle costs.

export const powerOf = (team: TeamDraft): number => HeroData.getTeamPower(placedHeroes(team));

/**
 * Empty positions do not count. `mayFight` refuses a team if the player's army food is below this
 * result.
 */
export function foodOf(team: TeamDraft): number {
  return HeroData.getCombatNeedFood(placedHeroes(team).length, battleOf(team));
}

export function showFoodSources(team: TeamDraft): void {
  // `demandNum` is the whole cost, not the shortfall: with 200 food and a cost of 300, it is 300.
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
    itemID: GameDataConfig.RESOURCE_ID_FOOD,
    demandNum: foodOf(team),
  });
}

/** Shows the food that the battle costs. The number floats up and disappears. */
export function floatFood(team: TeamWindow): void {
  // `onClickSave` skips this for a cost of 0, which would show as `-0`.
  const { x, y } = team.view.getChild('foodstuff').localToStage();
  CommonLabelController.addController({
    strConName: 'com_iconlabel',
    strTxName: 'up',
    x,
    y,
    mapParam: { itemURL: ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD), itemValue: `-${foodOf(team)}` },
  });
}
