import type { Work } from '../draw/keptDrawings';
import { hashFiles } from '../files';
import { type FieldPlan, fieldPlans } from './plan';

/** The map file and the navigation file of each field map. */
const FILES: Record<string, [map: string, navigation: string]> = {
  treasure: ['TiledMapData.json', 'NavMeshData.json'],
  kingWar: ['KingWarMap.json', 'KNavMeshData.json'],
};

/** The code that forms the land counts like what it is given. */
const landCode = () => hashFiles(['noise', 'lines', 'terrain'].map((name) => `tools/content/land/${name}.ts`));

function mapFiles(plan: FieldPlan): Work {
  const files = FILES[plan.name].map((file) => `res/resouMap/${file}`);
  return { files, source: 'field/files.ts', name: 'writeField', args: [plan, ...files, landCode()] };
}

/** The field maps: where one can walk, and what is seen there. */
export const fieldWorks = (): Work[] => fieldPlans().map(mapFiles);
