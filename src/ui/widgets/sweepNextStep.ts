import { Callback } from '../../engine/Callback';
import { ManageBasis } from '../../core/ManageBasis';
import type { ObtainItemSwapData2 } from './ObtainItemSwapData2';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { openPanel } from '../../core/openPanel';

// What the player can do after a sweep: train the hero for whom he has collected items, or continue the sweep.

const PASSES_PER_SWEEP = 10;

/** What the button offers next. Also the pages of "c_button". */
export enum NextStep {
  NONE,
  TRAIN_HERO,
  CONTINUE_SWEEP,
}

/** What the button offers next. Training is possible only if the record names a hero. */
export function nextStepOf({ type2: offer, heroUid }: ObtainItemSwapData2): NextStep {
  if (offer === NextStep.CONTINUE_SWEEP) return NextStep.CONTINUE_SWEEP;
  return offer === NextStep.TRAIN_HERO && heroUid ? NextStep.TRAIN_HERO : NextStep.NONE;
}

export function trainHero({ heroUid, heroTrainIdx }: ObtainItemSwapData2): void {
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.MAP_HEROFIGHTING);
  hideOpener();
  // Do only this training of the hero: the player has seen only its price, and other trainings may need the same
  // item.
  ManageBasis.classes.HeroLogic.sendHeroTrain(heroUid, heroTrainIdx);
}

/** Sweeps the stage again. Only the window for sweeps can do this, so it opens but stays hidden. */
export function continueSweep(results: ObtainItemSwapData2): void {
  const { fbid, neddItemID, neddItemNum, heroUid, heroTrainIdx, lackStr } = results;
  // The window with the next results needs these fields to offer the hero's training again.
  const training = { heroUid, heroTrainIdx, lackStr };
  const sweepInHiddenWindow = (_panel: unknown, isShown: boolean) => {
    const sweepWindow = isShown && ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAP_CITYSWEEPING, false);
    if (!sweepWindow) return;
    sweepWindow.visible = false;
    sweepWindow.CitySweeping(PASSES_PER_SWEEP);
  };
  openPanel(
    PanelManageIdx.MAP_CITYSWEEPING,
    { fbid, neddItemID, neddItemNum, training },
    Callback.of(null, sweepInHiddenWindow),
  );
}

/** Closes the window from which the player has started the sweep for a hero's training. */
export function hideOpener(): void {
  const { PanelManage } = ManageBasis;
  if (PanelManage.IsPanelShow(PanelManageIdx.HERO_DROP_ITEM)) PanelManage.hidePanel(PanelManageIdx.HERO_DROP_ITEM);
}
