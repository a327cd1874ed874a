import { TemplateReader } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';

interface OwnPower {
  /** The post. */
  id: number;
  powerId: number;
  /** Of the next level, empty at the top. */
  cost: string;
  sort: number;
}

const LAST = 9;

/** Levels of the powers that belong to the posts of the court, by post. */
export class BaseMinisterPowerClass {
  /** What the player has raised himself. */
  mapMyPower: Record<string, number> = {};
  /** What the holders of the posts have raised. */
  mapMinisterPower: Record<string, number> = {};
  /** What counts for the holder alone. */
  mapOtherPower: Record<string, number> = {};
  /** 1 while they are in force. */
  isActivate = 0;
  arySortMyPower: OwnPower[] = [];

  setInfo(reply: Reply<'ProtoMinister_MinisterPowerUpgradeReq'>): void {
    this.mapMyPower = reply.ministerPowers;
    this.mapMinisterPower = reply.ministers;
    this.mapOtherPower = reply.others;
    this.isActivate = reply.isActivate;
    this.arySortMyPower = Object.entries(reply.ministerPowers)
      .map(([post, powerId]) => ownPower(Number(post), powerId))
      .sort((a, b) => b.sort - a.sort);
  }
}

/** Those that can still rise come first, the highest at the top. */
function ownPower(id: number, powerId: number): OwnPower {
  const row = (power: number) => TemplateReader.getTemplateById(TemplateReader.MINISTERPOWER, power);
  const now = row(powerId);
  const next = row(powerId + 1);
  const rest = LAST - id;
  const sort = next ? 100_000 * (now?.grade ?? 0) + 10_000 * (now?.star ?? 0) + 1000 * rest : rest;
  return { id, powerId, cost: next?.cost ?? '', sort };
}
