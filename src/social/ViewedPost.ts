import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import type { LegionJobInfosData } from '../legion/legionRecords';
import { SeatKind, Job } from '../legion/postRules';
import { CharData } from '../player/CharData';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import { type PlayerInfosData, isAboutPost } from './PlayerInfosData';

/** The window that shows a player's profile, see `PlayerInfos`. */
export interface ProfileWindow {
  view: UiOf<'Common/PlayersInfos'>;
  closeInterface(): void;
}

/**
 * The post in the legion about which a player's profile was opened. Posts have numbers: 1 is the leader, and a higher
 * number is a lower post. `PlayerInfosSeat` shows the post, `PostChallenge` fights for it, and `PostAssignment` gives
 * it to another member or takes it away.
 */
export class ViewedPost {
  record!: PlayerInfosData;
  /** Number of the shown player's post. Known when his profile has arrived. */
  playerOffice = 0;
  /** Whether the leader views his own profile, where he can hand over his post. */
  canHandOver = false;
  /**
   * Posts of the player and of the shown player when the window opened. Actions are refused if one of them has changed
   * since.
   */
  private myInfo: LegionJobInfosData | null = null;
  private m_playerLegionInfos: LegionJobInfosData | null = null;

  /** Called when the window opens. */
  open(record: PlayerInfosData): void {
    this.record = record;
    this.canHandOver = isAboutPost(record.selectChange) && this.isOwn && LegionData.inst.ownJob === Job.LEADER;
    this.myInfo = LegionData.getLengionJobInfoByUid(CharData.playerUid);
    this.m_playerLegionInfos = LegionData.getLengionJobInfoByUid(record.uid);
  }

  /** Whether the player looks at his own profile. */
  get isOwn(): boolean {
    return this.record.uid === CharData.playerUid;
  }

  /** Whether one of the two players has got another post since the window opened. */
  get hasChanged(): boolean {
    return (
      LegionData.checkLengionJobInfoChange(CharData.playerUid, this.myInfo) ||
      LegionData.checkLengionJobInfoChange(this.record.uid, this.m_playerLegionInfos)
    );
  }

  /** Some posts are for the strongest members, the others for those who have contributed most to the legion. */
  get isForPower(): boolean {
    return this.record.selectJobType === SeatKind.POWER;
  }

  /** The power or contribution of the player and of the holder, whichever the post is given for. */
  get scores(): { ownScore: number; holdersScore: number } {
    const { inst: holder } = OtherPlayerDataLogic;
    return this.isForPower
      ? { ownScore: CharData.getTotalPower(), holdersScore: holder.playerPower }
      : { ownScore: LegionData.inst.myOwnGongxian, holdersScore: holder.FactionContribution };
  }
}
