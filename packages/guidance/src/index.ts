// Guides and the assistant.
export {};
