import { ComPublicData } from '../../core/ComPublicData';
import type { CommonTeamViewMemberData } from './CommonTeamViewMemberData';

/** Another side's team, with up to two buttons to challenge it. */
export class CommonTeamViewData extends ComPublicData {
  nPlayerName = '';
  nPlayerLv = 0;
  nMaxPower = 0;
  aryMember: CommonTeamViewMemberData[] = [];
  /** 0 no button, 4 one, 5 two. */
  nShowBtnSelect = 0;
  /** What the buttons announce. */
  btn4Obj: unknown = null;
  btn5Obj: unknown = null;
  btnName = '';
  battleType = 0;
  /** Of the tower: where the team stands. */
  layer = 0;
  position = 0;
}
