/*
 * Fills the two picture places of a view from one grade row.
 */
import { ResConfig } from '../core/ResConfig';
import { GodOfWarData, type GradeRow } from './GodOfWarData';

interface Places {
  getChild(name: 'lod_icon' | 'lod_title'): { url: string };
}

/**
 * The default is evaluated anew at each call that omits the grade.
 */
export function showGrade(place: Places, grade: GradeRow = GodOfWarData.getTemGrades()): void {
  place.getChild('lod_icon').url = ResConfig.getGodOfWaricon(grade.icon);
  place.getChild('lod_title').url = ResConfig.getGodOfWaricon(grade.icon2);
}
