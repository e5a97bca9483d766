/** The choices in an incident report, for its form and the preview server. */
export const incidentCategories = [
  'operations',
  'staffing',
  'equipment',
  'artist',
  'medical',
  'safety',
  'harassment',
] as const;

export const incidentImpacts = { low: 'Low', medium: 'Medium', high: 'High', critical: 'Critical' };

export const incidentStates = ['open', 'assigned', 'resolved'] as const;
