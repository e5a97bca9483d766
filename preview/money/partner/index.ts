/** The statement that is shared with a co-promoter. */
import * as routes from './routes.ts';
import * as sampleStatements from './sample-statements.ts';
import * as statements from './statements.ts';

export const partnerModules = [statements, routes, sampleStatements] as const;
