import { MapBasis } from './MapBasis';

/** The treasure map, which all players of a server share. */
export class TiledResouMap extends MapBasis {
  constructor() {
    super(0, {
      map: 'res/resouMap/TiledMapData.json',
      navigation: 'res/resouMap/NavMeshData.json',
      land: 'treasure',
    });
  }
}
