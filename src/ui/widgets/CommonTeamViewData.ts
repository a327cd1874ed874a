import { ComPublicData } from '../../core/ComPublicData';
import type { CommonTeamViewMemberData } from './CommonTeamViewMemberData';

/** The team of an opponent, with up to two buttons to challenge it. */
export class CommonTeamViewData extends ComPublicData {
  nPlayerName = '';
  nPlayerLv = 0;
  nMaxPower = 0;
  aryMember: CommonTeamViewMemberData[] = [];
  /** Which of the two buttons are shown: 0 none, 4 the first, 5 both. */
  nShowBtnSelect = 0;
  /** Data that the buttons send with their event. */
  btn4Obj: unknown = null;
  btn5Obj: unknown = null;
  btnName = '';
  battleType = 0;
  /** Position of the team in the tower. */
  layer = 0;
  position = 0;
}
