// Fields have one value for each pixel of a picture, row by row.

/** The distance of each pixel to the nearest marked one, in pixels. */
export function distancesTo(isMarked: Uint8Array, width: number, height: number): Float32Array {
  const distances = new Float32Array(isMarked.length).fill(width + height);
  for (let i = 0; i < isMarked.length; i++) if (isMarked[i]) distances[i] = 0;

  // The first pass brings distances to the right and down, the second one to the left and up.
  const first = width + 1;
  const last = (height - 1) * width - 2;
  for (let i = first; i <= last; i++) if (distances[i]) distances[i] = nearest(distances, i, -1, -width);
  for (let i = last; i >= first; i--) if (distances[i]) distances[i] = nearest(distances, i, 1, width);

  // Pixels at the border have no neighbours on one side, so they get the distance of the next pixel inside.
  for (let x = 0; x < width; x++) {
    distances[x] = distances[x + width];
    distances[(height - 1) * width + x] = distances[(height - 2) * width + x];
  }
  for (let start = 0; start < distances.length; start += width) {
    distances[start] = distances[start + 1];
    distances[start + width - 1] = distances[start + width - 2];
  }
  return distances;
}

/** The distance of pixel `i`, if its neighbours at `column`, at `row` and beside that one have the right distances. */
function nearest(distances: Float32Array, i: number, column: number, row: number): number {
  const straight = Math.min(distances[i + column], distances[i + row]) + 1;
  const oblique = Math.min(distances[i + row - 1], distances[i + row + 1]) + Math.SQRT2;
  const throughNeighbour = Math.min(straight, oblique);
  return Math.min(distances[i], throughNeighbour);
}

/** Averages each row of `field`, over `radius` pixels to both sides, and writes it as a column of the result. */
function averageRows(field: Float32Array, width: number, height: number, radius: number): Float32Array {
  const averages = new Float32Array(field.length);
  const count = 2 * radius + 1;
  for (let y = 0; y < height; y++) {
    const start = y * width;
    const valueAt = (x: number) => field[start + Math.min(width - 1, Math.max(0, x))];
    let sum = 0;
    for (let x = -radius; x <= radius; x++) sum += valueAt(x);
    for (let x = 0; x < width; x++) {
      averages[x * height + y] = sum / count;
      sum += valueAt(x + radius + 1) - valueAt(x - radius);
    }
  }
  return averages;
}

/** A soft copy of a field. */
export function blurred(field: Float32Array, width: number, height: number, radius: number): Float32Array {
  const pixels = Math.max(1, Math.round(radius));
  let result = field;
  for (let round = 0; round < 2; round++) {
    // Rows become columns and back again.
    const columns = averageRows(result, width, height, pixels);
    result = averageRows(columns, height, width, pixels);
  }
  return result;
}
