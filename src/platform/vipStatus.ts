import { type GiftActivity, type GiftRow, REACHED, TAKEN } from './giftStatus';
import type { PlayerVipInfoData } from './PlayerVipInfoData';

/** Status of a gift for members of the host platform. */
export enum VipStatus {
  NOT_ENTITLED,
  CLAIMABLE,
  TAKEN,
  /** The member's level is too low for this gift. */
  LEVEL_TOO_LOW,
}

export function vipStatus(
  member: PlayerVipInfoData | null,
  row: GiftRow & { power?: string; lv?: number | string },
  activity: GiftActivity | null | undefined,
  byLevel = false,
): VipStatus {
  if (!activity) return VipStatus.NOT_ENTITLED;
  const status = activity.mapItem.get(Number(row.id))?.status;
  if (status === TAKEN) return VipStatus.TAKEN;
  const power = member?.power ?? 0;
  if (byLevel)
    return power <= 0 ? VipStatus.NOT_ENTITLED : status === REACHED ? VipStatus.CLAIMABLE : VipStatus.LEVEL_TOO_LOW;
  const entitled =
    !!row.power &&
    row.power.split(',').map(Number).includes(power) &&
    (member?.buleVipLevel ?? 0) >= Number(row.lv || 0);
  return entitled ? VipStatus.CLAIMABLE : VipStatus.NOT_ENTITLED;
}
