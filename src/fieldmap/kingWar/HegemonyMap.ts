import { MapBasis } from '../MapBasis';

/** The map on which legions fight the king war. */
export class HegemonyMap extends MapBasis {
  constructor(variant: number) {
    super(variant, {
      map: 'res/resouMap/KingWarMap.json',
      navigation: 'res/resouMap/KNavMeshData.json',
      land: 'kingWar',
    });
  }

  setMapType(variant: number): void {
    this.MapType = variant;
  }
}
