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
 * The player's own level in the power of a post. `sort` puts powers that can still be raised before all others: by
 * grade, then by star, then by the rank of the post.
 */
function powerEntry(post: number, powerId: number): OwnPower {
  const levelRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.MINISTERPOWER, id);
  const level = levelRow(powerId);
  const nextLevel = levelRow(powerId + 1);
  const postsBelow = LAST_POST - post;
  // Neither stars nor posts exceed 9, so each criterion has a decimal digit of its own.
  const order = 100_000 * (level?.grade ?? 0) + 10_000 * (level?.star ?? 0) + 1000 * postsBelow;
  return { id: post, powerId, cost: nextLevel?.cost ?? '', sort: nextLevel ? order : postsBelow };
}
