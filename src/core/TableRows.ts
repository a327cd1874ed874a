/** The row type of every table by its name. The content build writes the members (src/generated/tables.d.ts). */
export interface TableRows {}

/** The same by the table's file, as `TemplateReader` is asked for them. */
export interface TableFiles {}

/** The ids of the tables whose rows code names. The content build writes the members too. */
export interface TableIds {}
