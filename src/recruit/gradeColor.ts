import { ResConfig } from '../core/ResConfig';

/** Colour of a hero's or troop type's grade. Colours are numbered by quality, which is one higher than the grade. */
export const gradeColor = (grade: number): string => ResConfig.getTxtQulityColor(grade + 1);
