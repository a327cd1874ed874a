import { num } from '../../core/num';
import type { Messages } from '../../generated/proto/messages';
import { type ElementRow, elementRow } from './elementRows';
import type { Point } from '../grid';

/** A bookmarked cell. */
export class CollectionClass {
  id = 0;
  point: Point = { x: 0, y: 0 };
  time = 0;
  monsterName = '';
  monsterLeader = 0;
  MapType = 0;
  ResTM: ElementRow | undefined;

  /** Reads a bookmark that the server has sent. `variant`: the map to which the bookmarked cell belongs. */
  init(record: Messages['ProtoQinHuangTreasure.CollectionInfo'], variant: number): this {
    const { X = 0, Y = 0 } = record.destinationCoordinateInfo ?? {};
    this.id = record.resourceId;
    this.point = { x: X, y: Y };
    this.time = num(record.collectionTime);
    this.monsterName = record.name;
    this.monsterLeader = record.leader;
    this.MapType = variant;
    this.ResTM = elementRow(this.id, variant);
    return this;
  }
}
