export * from './AttachmentList';
export * from './attachmentUpload';
export * from './BodyField';
export * from './MentionField';
export * from './mentions';
export * from './NewIssueModal';
