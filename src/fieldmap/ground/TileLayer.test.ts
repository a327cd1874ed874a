/*
 * Checks which pictures of a layer hide for an element on a given cell. The tiles are registered
 * once; each case then puts one of them on cell 4,10 of an otherwise empty layer.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { loader } from '../../engine/Loader';
import { cellCentre } from '../grid';
import { TileLayer } from './TileLayer';
import { setTextureMap } from './tilePictures';

const COLUMNS = 10;
const [OAK, GROVE, BRIDGE, FIELD] = [901, 902, 903, 904];

beforeAll(() => {
  // The stub never runs the callback, so pictures get no texture. Visibility needs only position
  // and tile properties.
  vi.spyOn(loader, 'load').mockReturnValue();
  const tiles = [
    { id: 0, image: 'country/oak.png', properties: [{ name: 'givesWay', value: 1 }] },
    { id: 1, image: 'country/grove.png', properties: [{ name: 'givesWay', value: 2 }] },
    { id: 2, image: 'road/b1.png' },
    {
      id: 3,
      image: 'country/corn.png',
      properties: [
        { name: 'flat', value: true },
        { name: 'givesWay', value: 2 },
      ],
    },
  ];
  // Ids are `firstgid` plus the tile's own id: the bridge is 901 + 2 = 903.
  setTextureMap([{ firstgid: OAK, name: 'country', columns: 0, tiles }], {});
});

// The picture begins at the lower left corner of cell 4,10. A grove stands on 4,8, 4,7, 4,9 and 5,8.
it.each([
  ['an oak stays', OAK, [4, 12], true],
  ['an oak stays', OAK, [5, 10], true],
  ['an oak makes room', OAK, [4, 10], false],
  ['an oak behind which an element stands makes room', OAK, [4, 9], false],
  ['a grove stays', GROVE, [4, 11], true],
  ['a grove makes room', GROVE, [4, 9], false],
  ['a grove makes room', GROVE, [5, 8], false],
  ['a field makes room', FIELD, [4, 9], false],
  ['a field stays beside an element', FIELD, [4, 10], true],
  ['a field stays in front of an element', FIELD, [4, 6], true],
  ['a bridge stays', BRIDGE, [4, 10], true],
])('%s for an element (%i at %j)', (_what, tile, [x, y], stays) => {
  const data = new Array<number>(COLUMNS * 20).fill(0);
  data[4 + 10 * COLUMNS] = tile;
  const layer = new TileLayer(data, COLUMNS);
  layer.show({ x: 0, y: 0, width: COLUMNS, height: 20 });
  const [picture] = layer.shown.values();
  layer.makeRoomFor([cellCentre(x, y)]);
  // For the grove the limit is 2 / 2 + 0.3 = 1.3: an element on 4,9 gives 0.75, one on 4,11 gives
  // 1.75.
  expect(picture.visible).toBe(stays);
  // Visibility is computed anew on each call, so an empty list brings a hidden picture back.
  layer.makeRoomFor([]);
  expect(picture.visible).toBe(true);
});
