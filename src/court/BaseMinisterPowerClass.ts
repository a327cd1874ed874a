import { TemplateReader } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';

interface OwnPower {
  /** Id of the post at court. */
  id: number;
  powerId: number;
  /** Price of the next level of the post's power; empty at the highest level. */
  cost: string;
  sort: number;
}

const LAST_POST = 9;

/**
 * Levels of the powers. Each post at court has a power, which gives attributes. Each level of a power is a row of the
 * table `TemplateReader.MINISTERPOWER`, and the maps hold ids of these rows.
 */
export class BaseMinisterPowerClass {
  /** By post: id of the level that the player himself has reached. */
  mapMyPower: Record<string, number> = {};
  /** By post: id of the power level with which the holder of the post strengthens all players. */
  mapMinisterPower: Record<string, number> = {};
  /** By post: id of the power level with which the holder of the post strengthens only himself. */
  mapOtherPower: Record<string, number> = {};
  /** 1 when the king has activated the powers. */
  isActivate = 0;
  arySortMyPower: OwnPower[] = [];

  setInfo(reply: Reply<'ProtoMinister_MinisterPowerUpgradeReq'>): void {
    this.mapMyPower = reply.ministerPowers;
    this.mapMinisterPower = reply.ministers;
    this.mapOtherPower = reply.others;
    this.isActivate = reply.isActivate;
    this.arySortMyPower = Object.entries(reply.ministerPowers)
      .map(([post, powerId]) => powerEntry(Number(post), powerId))
      .sort((a, b) => b.sort - a.sort);
  }
}

/**
 * Builds the entry of a post. `sort` puts powers that can still be raised before all others, the highest level at the
 * top.
 */
function powerEntry(id: number, powerId: number): OwnPower {
  const row = (power: number) => TemplateReader.getTemplateById(TemplateReader.MINISTERPOWER, power);
  const now = row(powerId);
  const next = row(powerId + 1);
  const postsBelow = LAST_POST - id;
  const sort = next ? 100_000 * (now?.grade ?? 0) + 10_000 * (now?.star ?? 0) + 1000 * postsBelow : postsBelow;
  return { id, powerId, cost: next?.cost ?? '', sort };
}
