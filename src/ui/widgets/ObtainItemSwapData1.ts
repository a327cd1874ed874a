import { ComPublicData } from '../../core/ComPublicData';
import type { TextId } from '../../core/texts';

/**
 * A training of a hero that needs certain items. To get them, the player sweeps a stage: he wins a beaten stage again
 * without a battle.
 */
export interface Training {
  heroUid: number;
  heroTrainIdx: number;
  /** Silver that the training costs. */
  lackStr: number;
}

/** The results of a sweep, which wins a beaten stage several times without a battle: one reward text for each time. */
export class ObtainItemSwapData1<Pass = string> extends ComPublicData implements Training {
  data: Pass[] = [];
  /** Id of the hero stage that was swept. */
  fbid = 0;
  /** The item that the player needs, and the number of items that he needs. */
  neddItemID = 0;
  neddItemNum = 0;
  textID: TextId = 0;
  /**
   * Why the sweep ended: 1 the needed item was found, 2 it was stopped early, 3 the stage was won as often as planned.
   */
  type = 3;
  /** What the button offers next: 1 train the hero, 2 continue the sweep, 3 nothing. */
  type2 = 3;
  heroUid = 0;
  heroTrainIdx = 0;
  lackStr = 0;
}
