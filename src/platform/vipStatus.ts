import { type GiftActivity, type GiftRow, REACHED, TAKEN } from './giftStatus';
import { type PlayerVipInfoData, Membership } from './PlayerVipInfoData';

/** Status of a gift for members of the host platform. */
export enum VipStatus {
  NOT_ENTITLED,
  CLAIMABLE,
  TAKEN,
  /** The member's level is too low for this gift. */
  LEVEL_TOO_LOW,
}

/**
 * Whether a member of the host platform can claim a gift. Either the server checks the member's level, or the row says
 * which memberships (`power`) and which level (`lv`) the gift needs.
 */
export function vipStatus(
  member: PlayerVipInfoData | null,
  row: GiftRow & { power?: string; lv?: number | string },
  activity: GiftActivity | null | undefined,
  isLevelCheckedByServer = false,
): VipStatus {
  if (!activity) return VipStatus.NOT_ENTITLED;
  const status = activity.mapItem.get(Number(row.id))?.status;
  if (status === TAKEN) return VipStatus.TAKEN;
  const membership = member?.power ?? Membership.NONE;
  if (isLevelCheckedByServer) {
    const isMember = membership > Membership.NONE;
    if (!isMember) return VipStatus.NOT_ENTITLED;
    return status === REACHED ? VipStatus.CLAIMABLE : VipStatus.LEVEL_TOO_LOW;
  }
  const hasMembership = !!row.power && row.power.split(',').map(Number).includes(membership);
  const hasLevel = (member?.buleVipLevel ?? 0) >= Number(row.lv || 0);
  return hasMembership && hasLevel ? VipStatus.CLAIMABLE : VipStatus.NOT_ENTITLED;
}
