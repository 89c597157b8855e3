export * from './deploys';
export * from './humanMerges';
export * from './workflowControl';
